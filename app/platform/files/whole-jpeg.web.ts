/** A browser fails where it has no room. */
export const wholeJpeg = (address: string) => address
