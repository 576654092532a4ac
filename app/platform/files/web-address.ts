/** An address as phones take it: one with a blank or a letter of another script in it is none to them. */
export const webAddress = (address: string) =>
  address.replace(/[^!-~]|["<>[\\\]^`{|}]/gu, (character) => encodeURIComponent(character))
