import { readableFailure } from "../../utils/failures"
import { latestQuestion } from "../../utils/latest-question"
import { searchTermInValue } from "../../utils/text"
import type { FormState } from "./form-state"

type Time = string | number

/** What was sent in with a form before, page by page. */
export const history = (self: FormState) => {
  const pages = latestQuestion()
  /** A part of the clients' names, while somebody looks for one. */
  let wanted = ""
  let loadMore = async () => {}

  const showFound = () =>
    self.updateFormsHistory(
      self.fullFormsHistory.filter(({ client_name }) => searchTermInValue(client_name, wanted)),
    )

  /** An empty address begins a new list; without one there is nothing more to load. */
  const getFormsHistory = async (
    client: string | null,
    formId: string,
    user: string,
    from: Time,
    to: Time,
    nextPageUrl: string | null,
  ): Promise<void> => {
    if (nextPageUrl === null) return
    self.setStatus("pending")
    if (!nextPageUrl) {
      // A search must not find what was sent in with another form or in another period.
      self.updateFormsHistory([])
      self.updateFullFormsHistory([])
      loadMore = async () => {}
    }
    const { api } = self.environment
    await pages.ask(api.getFormsHistory(formId, client, user, from, to, nextPageUrl), (answer) => {
      if (answer.kind !== "ok") {
        self.updateError(readableFailure(answer.kind).message)
        return self.setStatus("error")
      }
      const next = answer.responseData.next_page_url ?? null
      self.updateFullFormsHistory([...(nextPageUrl ? self.fullFormsHistory : []), ...answer.forms])
      self.updateNextPageUrl(next)
      showFound()
      self.setStatus("done")
      loadMore = () => getFormsHistory(client, formId, user, from, to, next)
      if (wanted) void loadMore()
    })
  }

  return {
    getFormsHistory,

    resetFormsHistory() {
      pages.forget()
      wanted = ""
      self.updateFormsHistory([])
    },

    /** Shows the results whose client has this in his name, on whatever page they are; all for an empty text. */
    searchFormsHistory(text: string) {
      wanted = text
      showFound()
      if (wanted && !pages.isOpen) void loadMore()
    },
  }
}
