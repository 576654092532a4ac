import { isBehindLast } from "../../services/api/runner"
import { readableFailure } from "../../utils/failures"
import { latestQuestion } from "../../utils/latest-question"
import { searchTermInValue } from "../../utils/text"
import type { FormState } from "./form-state"

type Time = string | number

/** The submitted results of a form, page by page. */
export const history = (self: FormState) => {
  const pages = latestQuestion()

  return {
    resetFormsHistory() {
      pages.forget()
      self.updateFormsHistory([])
    },

    /** Shows the loaded results whose client's name contains the text; all for an empty one. */
    searchFormsHistory(text: string) {
      self.updateFormsHistory(
        self.fullFormsHistory.filter(({ client_name }) => searchTermInValue(client_name, text)),
      )
    },

    /**
     * `nextPageUrl`: an empty text loads the first page; null means that there are no more. `pagesWithoutNews`:
     * how many pages in a row, just before this one, have brought nothing new.
     */
    async getFormsHistory(
      client: string | null,
      formId: string,
      user: string,
      from: Time,
      to: Time,
      nextPageUrl: string | null,
      pagesWithoutNews = 0,
    ): Promise<void> {
      if (nextPageUrl === null) return
      self.setStatus("pending")
      if (!nextPageUrl) {
        // A search must not find results of another form or period.
        self.updateFormsHistory([])
        self.updateFullFormsHistory([])
      }
      const { api } = self.environment
      let hasNews = true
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
        hasNews = news.length > 0
        const isEnd = !hasNews && isBehindLast(answer.responseData, known.size, pagesWithoutNews + 1)
        self.updateNextPageUrl((!isEnd && answer.responseData.next_page_url) || null)
        self.setStatus("done")
      })
      // A list that hasn't grown doesn't ask for its next page by itself.
      if (!hasNews)
        await this.getFormsHistory(client, formId, user, from, to, self.nextPageUrl, pagesWithoutNews + 1)
    },
  }
}
