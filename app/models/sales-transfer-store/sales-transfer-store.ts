import { WareHouseHelper } from "../../helpers/master-data-helpers"
import { UserHelper } from "../../helpers/user-helper"
import type { Transfer } from "../../services/api/models/sales"
import { readableFailure, reporting } from "../../utils/failures"
import { latestQuestion } from "../../utils/latest-question"
import { withFirstPage, withNextPage } from "../../utils/lists"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"

export type TransferRow = Omit<Transfer, "setAttributes">
type Warehouse = { readonly _id?: string; readonly name?: string | null }

/** The loads and unloads of the van, and the warehouse that was chosen for the next one. */
export const SalesTransferModel = storeModel("SalesTransfer")
  .props({
    /** The page to ask for next. */
    pageNumber: 1,
    /** How many transfers there are in all, as the back office counts them. */
    totalTransfers: 0,
    /** The id of the representative's own main warehouse. */
    assignedMainWarehouse: "",
  })
  .volatile(() => ({
    transfers: [] as readonly TransferRow[],
    /** The warehouses to choose from. */
    mainWareHouses: [] as readonly Warehouse[],
    selectedWarehouse: {} as Warehouse,
  }))
  .actions((self) => ({
    ...setters(self, {
      updateTransfers: "transfers",
      updatePageNumber: "pageNumber",
      updateTotalTransfers: "totalTransfers",
      updateMainWareHouses: "mainWareHouses",
      updateSelectedWareHouse: "selectedWarehouse",
      updateAssignedMainWarehouse: "assignedMainWarehouse",
    }),
    incPageNumber() {
      self.pageNumber += 1
    },
  }))
  .actions((self) => {
    const questions = latestQuestion()
    return {
      /**
       * Adds the next page; page 1 replaces the list. Never fails: after a problem the list stays, and the
       * answer is the error.
       */
      getTransfers: (): Promise<unknown> => {
        const read = async () => {
          const { user_id, assignedMainWarehouse } = await new UserHelper().getUser()
          self.updateAssignedMainWarehouse(assignedMainWarehouse ?? "")
          const page = self.pageNumber
          // Of two calls at once, only the later one counts, so that no page is added twice or skipped.
          await questions.ask(
            self.environment.api.getTransfers(user_id ?? "", page),
            ({ data, totalResults }) => {
              self.updateTransfers(page === 1 ? data : withNextPage(self.transfers, data, "_id"))
              self.updatePageNumber(page + 1)
              self.updateTotalTransfers(totalResults ?? 0)
            },
          )
        }
        return self.following(read).catch(readableFailure)
      },

      /**
       * For the return to the list: fetches the newest transfers, since a warehouse may have approved some.
       */
      async renewTransfers() {
        const before = self.transfers
        const { user_id } = await new UserHelper().getUser()
        const { data, totalResults } = await self.environment.api.getTransfers(user_id ?? "", 1)
        const renewed = withFirstPage(before, data, "_id")
        if (!renewed || self.transfers !== before) return
        self.updateTransfers(renewed)
        self.updateTotalTransfers(totalResults ?? 0)
      },

      /** Empties the list. The next `getTransfers` begins with the first page. */
      onRefreshHandle() {
        self.setStatus("pending")
        self.updatePageNumber(1)
        self.updateTotalTransfers(0)
        self.updateTransfers([])
      },

      /**
       * Doesn't change the status: the list below this screen uses it to tell that there are no transfers.
       */
      getMainWareHouses: () =>
        reporting("reading the warehouses", async () => {
          const found = await WareHouseHelper.getWareHouses()
          self.updateMainWareHouses(found.map(({ _id, name }) => ({ _id, name })))
        }),
    }
  })
