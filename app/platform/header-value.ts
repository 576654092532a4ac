/** Names are in Arabic too. A phone writes headers as UTF-8 itself; a browser wants to be given the bytes. */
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
