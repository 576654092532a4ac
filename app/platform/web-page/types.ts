import type { ReactElement } from "react"

export type WebPageProps = {
  /** May contain a secret, so it is kept out of logs and isn't sent to other hosts. */
  address: string
  /** What a screen reader calls the page. */
  title: string
  /** Runs in the page once it has loaded. */
  script?: string
  /** Shows until the first page is there. */
  loading: ReactElement
}

/** The scheme and the host of an address. */
export const originOf = (address: string) => /^[a-z]+:\/\/[^/?#]+/i.exec(address)?.[0].toLowerCase()
