/** Keeps a picture in the browser's own memory, and gives the short address under which it is read there. */
export const objectAddress = async (dataUri: string) =>
  URL.createObjectURL(await (await fetch(dataUri)).blob())
