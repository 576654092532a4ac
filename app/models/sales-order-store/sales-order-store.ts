import { reportError } from "../../platform/crash-reporter"
import type { Proforma } from "../../services/api/models/sales"
import { latestQuestion } from "../../utils/latest-question"
import { withNextPage } from "../../utils/lists"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"

export type SalesOrder = Omit<Proforma, "setAttributes">

/** The sales orders that the representative has made. */
export const SalesOrderModel = storeModel("SalesOrder")
  .props({
    /** The one to ask for. */
    pageNumber: 0,
    totalPages: 1,
    /** How many orders there are in all. */
    totalResults: 0,
    noMoreData: false,
  })
  .volatile(() => ({
    proformaList: [] as readonly SalesOrder[],
    /** The one that is open. */
    proformaItem: undefined as SalesOrder | undefined,
  }))
  .actions((self) =>
    setters(self, {
      updateProformaList: "proformaList",
      updateProformaItem: "proformaItem",
      updatePageNumber: "pageNumber",
      updateTotalPages: "totalPages",
      updateTotalResults: "totalResults",
      updateNoMoreData: "noMoreData",
    }),
  )
  .actions((self) => {
    const questions = latestQuestion()
    return {
      /** Puts the page behind what is there. Never fails: the status tells. */
      async getPorformalist(): Promise<void> {
        self.setStatus("pending")
        const { pageNumber, totalPages } = self
        if (pageNumber > totalPages) {
          self.updateNoMoreData(true)
          return self.setStatus("done")
        }
        const { id = "" } = self.rootStore.representativeStore.repData
        try {
          await questions.ask(self.environment.api.getProformaList(id, pageNumber), (answer) => {
            self.updateTotalPages(answer.totalPages ?? 1)
            if (!self.totalResults) self.updateTotalResults(answer.totalResult ?? 0)
            self.updateProformaList(withNextPage(self.proformaList, answer.data, "sync_id"))
            self.setStatus("done")
          })
        } catch (error) {
          reportError("listing the sales orders", error)
          self.setStatus("error")
        }
      },
    }
  })
