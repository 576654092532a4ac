const decoded = (text: string) =>
  text.replace(/(%[\da-f]{2})+/gi, (bytes) => {
    try {
      return decodeURIComponent(bytes)
    } catch {
      return bytes
    }
  })

/**
 * Whether the host has letters of another script. A phone's `URL` leaves them as they are, while its HTTP
 * client reports them encoded.
 */
const isTranslated = (host: string) => /[^!-~]/.test(host)

/**
 * Whether the answer comes from the address that was asked. HTTP clients report an address in their own
 * spelling: without the default port, with another encoding. Compared as text, a stored write would look
 * redirected, and be sent again for ever.
 */
export const isSameAddress = (asked: string, answered: string) => {
  const to = new URL(answered)
  const from = new URL(asked, to)
  return (
    from.protocol === to.protocol &&
    from.port === to.port &&
    (from.hostname === to.hostname || isTranslated(from.hostname)) &&
    decoded(from.pathname) === decoded(to.pathname) &&
    decoded(from.search.replaceAll("+", " ")) === decoded(to.search.replaceAll("+", " "))
  )
}
