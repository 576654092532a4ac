import { SalesHelper } from "../../helpers/catalogue/sales-helper"
import { WareHouseHelper } from "../../helpers/master-data-helpers"
import { reportError } from "../../platform/crash-reporter"
import { reporting } from "../../utils/failures"
import { generateSyncId } from "../../utils/ids"
import { setters } from "../extensions/setters"
import { composedDocument, wantedLines } from "../sales-order-store/composed-document"

type Warehouse = { readonly _id?: string; readonly name?: string | null }

/**
 * An unload of the van to a warehouse, composed product by product. No screen uses it: representatives unload
 * their van with `sales-store/transfers.ts`.
 */
export const SalesTransferUnloadModel = composedDocument("SalesTransferUnload", {
  products: SalesHelper.getInventoryProducts,
  linesOf: SalesHelper.getProductsInventoryVariants,
})
  .volatile(() => ({
    mainWareHouses: [] as readonly Warehouse[],
    selectedWarehouse: {} as Warehouse,
    /**
     * The id of the transfer that is being composed. A retry after a lost answer keeps it, so that the
     * transfer is made once.
     */
    transferId: generateSyncId(),
  }))
  .views((self) => ({
    get salesUnloadCart() {
      return self.cart
    },
    get salesUnloadCartComment() {
      return self.cartComment
    },
  }))
  .actions((self) => ({
    ...setters(self, {
      updateSelectedWareHouse: "selectedWarehouse",
      updateMainWareHouses: "mainWareHouses",
    }),
    finishTransfer() {
      self.transferId = generateSyncId()
      self.addSalesOrderCartVariant({})
    },
  }))
  .actions((self) => ({
    getInventoryProducts: self.getCatalogue,
    updateSalesUnloadCart: () => self.putIntoCart(false),
    setupSalesUnload: () => self.quietly(() => self.begin({ client_id: "", client_name: "" })),
    getMainWareHouses: () =>
      self.quietly(async () => {
        const found = await WareHouseHelper.getWareHouses()
        self.updateMainWareHouses(found.map(({ _id, name }) => ({ _id, name })))
      }),

    async submitProforma(): Promise<void> {
      const { salesStore, salesTransferStore } = self.rootStore
      try {
        await self.following(async () => {
          const { creator, company_namespace, origin_warehouse } = self.proformaHeader
          await self.environment.api.submitLoad({
            sync_id: self.transferId,
            type: "unload",
            to: self.selectedWarehouse._id,
            from: origin_warehouse,
            creator: { ...creator },
            variants: wantedLines(self.cart),
            company_namespace,
            time: Date.now(),
          })
        })
      } catch (error) {
        reportError("submitting an unload", error)
        throw new Error("error while submint the order")
      }
      // The transfer was made: later failures are only reported.
      self.finishTransfer()
      void salesTransferStore.getTransfers()
      await reporting("fetching the stock after an unload", () =>
        salesStore.getAndUpdateAllVurodEziInventory({ from_updatedAt: "0", disabled: false }),
      )
    },
  }))
