import { translate } from "../i18n"

/** Problems with the back office that have no words of their own: those of the network, and all others. */
const unconnected = ["cannot-connect", "timeout", "unknown"]
const refused = ["server", "unauthorized", "forbidden", "not-found", "rejected", "bad-data"]

/** A failure in words that a representative understands. Takes what was thrown, or the kind of a problem. */
export const readableFailure = (failure: unknown) => {
  const message = (failure instanceof Error ? failure.message : String(failure)).replace(/^Error: /, "")
  if (unconnected.includes(message)) return new Error(translate("netInfo.poorConnection"))
  if (refused.includes(message)) return new Error(translate("common.errorOccurredTryAgain"))
  return new Error(message)
}
