const decoded = (text: string) =>
  text.replace(/(%[\da-f]{2})+/gi, (bytes) => {
    try {
      return decodeURIComponent(bytes)
    } catch {
      return bytes
    }
  })

/** A phone's `URL` leaves the letters of such a host as they are, and its HTTP client translates them. */
const isTranslated = (host: string) => /[^!-~]/.test(host)

/**
 * Whether a request ended where it was sent. An HTTP client reports the address as it has written it: without a usual
 * port, with another encoding. Compared as text, a write that was stored would pass for redirected, and be sent for ever.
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
