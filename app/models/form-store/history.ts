import { readableFailure } from "../../utils/failures"
import { latestQuestion } from "../../utils/latest-question"
import { searchTermInValue } from "../../utils/text"
import type { FormState } from "./form-state"

type Time = string | number

/** What was sent in with a form before, page by page. */
export const history = (self: FormState) => {
  const pages = latestQuestion()

  return {
    resetFormsHistory() {
      pages.forget()
      self.updateFormsHistory([])
    },

    /** Shows those of the loaded results whose client has this in his name; all for an empty text. */
    searchFormsHistory(text: string) {
      self.updateFormsHistory(
        self.fullFormsHistory.filter(({ client_name }) => searchTermInValue(client_name, text)),
      )
    },

    /** An empty address begins a new list; without one there is nothing more to load. */
    async getFormsHistory(
      client: string | null,
      formId: string,
      user: string,
      from: Time,
      to: Time,
      nextPageUrl: string | null,
    ) {
      if (nextPageUrl === null) return
      self.setStatus("pending")
      if (!nextPageUrl) {
        // A search must not find what was sent in with another form or in another period.
        self.updateFormsHistory([])
        self.updateFullFormsHistory([])
      }
      const { api } = self.environment
      await pages.ask(api.getFormsHistory(formId, client, user, from, to, nextPageUrl), (answer) => {
        if (answer.kind !== "ok") {
          self.updateError(readableFailure(answer.kind).message)
          return self.setStatus("error")
        }
        const after = <Result>(before: readonly Result[]) => (nextPageUrl ? before : [])
        const known = new Set(after(self.fullFormsHistory).map(({ _id }) => _id))
        const news = answer.forms.filter(({ _id }) => !known.has(_id))
        self.updateFormsHistory([...after(self.formsHistory), ...news])
        self.updateFullFormsHistory([...after(self.fullFormsHistory), ...news])
        // Some back offices name a next page for ever: one that brings nothing new is behind the last.
        self.updateNextPageUrl((news.length > 0 && answer.responseData.next_page_url) || null)
        self.setStatus("done")
      })
    },
  }
}
