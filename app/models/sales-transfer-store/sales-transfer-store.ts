import { types } from "mobx-state-tree"
import { setters } from "../extensions/setters"
import { plannedStore } from "../store-model"

export const SalesTransferModel = plannedStore("SalesTransfer", "getTransfers")
  .props({
    pageNumber: 1,
    /** With which the van exchanges goods. */
    selectedWarehouse: types.frozen<{ readonly _id?: string; readonly name?: string | null }>({}),
  })
  .actions((self) =>
    setters(self, { updatePageNumber: "pageNumber", updateSelectedWarehouse: "selectedWarehouse" }),
  )
