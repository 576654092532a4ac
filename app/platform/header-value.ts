/**
 * Encodes a header that may hold an Arabic name. A phone does this itself; a browser accepts only characters
 * that stand for one byte each.
 */
export const headerValue = (value: string) =>
  takesBytesOnly ? String.fromCharCode(...new TextEncoder().encode(value)) : value

const takesBytesOnly = (() => {
  try {
    new Headers({ name: "هدى" })
    return false
  } catch {
    return true
  }
})()
