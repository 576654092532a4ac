/** Some phones read a code of 12 digits with a 0 before it, others without. */
const isLonger = (code: string) => /^0\d{12}$/.test(code)
const isShorter = (code: string) => /^\d{12}$/.test(code)

/** Finds a record by the code as it was read, else as another phone would have read it. */
export const findByBarcode = <Found>(code: string, find: (code: string) => Found | undefined | null) =>
  find(code) ?? (isLonger(code) ? find(code.slice(1)) : isShorter(code) ? find(`0${code}`) : undefined)

/** The code to search for: without the 0, it is found in both forms. */
export const searchedBarcode = (code: string) => (isLonger(code) ? code.slice(1) : code)
