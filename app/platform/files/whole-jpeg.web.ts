/** A browser reports itself that storage is full. */
export const wholeJpeg = (address: string) => address
