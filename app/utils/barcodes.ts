/** A code of 12 digits is read with a 0 before it by some phones, and without by others. */
const isLonger = (code: string) => /^0\d{12}$/.test(code)
const isShorter = (code: string) => /^\d{12}$/.test(code)

/** What has the code as it was read, else what has it as another phone would have read it. */
export const findByBarcode = <Found>(code: string, find: (code: string) => Found | undefined | null) =>
  find(code) ?? (isLonger(code) ? find(code.slice(1)) : isShorter(code) ? find(`0${code}`) : undefined)

/** The code as a text to search for: a part of what is stored, however that was read. */
export const searchedBarcode = (code: string) => (isLonger(code) ? code.slice(1) : code)
