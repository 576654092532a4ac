/** Encodes blanks, letters of other scripts and other characters that phones refuse in an address. */
export const webAddress = (address: string) =>
  address.replace(/[^!-~]|["<>[\\\]^`{|}]/gu, (character) => encodeURIComponent(character))
