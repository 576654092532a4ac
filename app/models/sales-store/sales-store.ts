import { types } from "mobx-state-tree"
import { SalesHelper } from "../../helpers/sales-helper"
import { SalesInvoiceHelper } from "../../helpers/sales-invoice-helper"
import type { SalesInventory } from "../../services/api/models/sales"
import { setters } from "../extensions/setters"
import { plannedStore } from "../store-model"
import { MasterData } from "./master-data"

/** One field of the company's own invoice layout. */
export type InvoicePrint = Awaited<ReturnType<SalesInvoiceHelper["getCustomInvoice"]>>[number]

const Planned = plannedStore(
  "Planned",
  "resetBasket",
  "setupBasket",
  "getProductsByKey",
  "getProductVariants",
  "setSalesCartChanged",
  "updateBasketStructure",
  "updateStructureKey",
)

export const SalesModel = types
  .compose("SalesStore", Planned, MasterData)
  .props({
    isSyncing: false,
    loadingSubmitInvoice: false,
    isPromotion: false,
    selectedProductId: types.maybeNull(types.string),
  })
  .volatile(() => ({
    invoice: { type: "proforma" },
    /** What the van holds, as the back office counts it. */
    productInventories: [] as readonly SalesInventory[],
  }))
  .actions((self) => setters(self, { updateProductInventories: "productInventories" }))
  .actions((self) => ({
    async getCustomInvoice() {
      self.updateCustomInvoice(await new SalesInvoiceHelper().getCustomInvoice())
    },
    async getSalesInventory(filters: Readonly<Record<string, unknown>>) {
      const rows = await self.environment.api.fetchSalesInventory(filters)
      self.updateProductInventories(rows)
      return rows
    },
    setIsSyncing(isSyncing: boolean) {
      self.isSyncing = isSyncing
    },
    updateIsPromotion(isPromotion: boolean) {
      // Only these two baskets know promotions.
      if (["invoice", "return"].includes(self.invoice.type)) self.isPromotion = isPromotion
    },
    setLoadingSubmitInvoice(isLoading: boolean) {
      self.loadingSubmitInvoice = isLoading
    },
  }))
  .actions((self) => ({
    /** Whether the selected client still has goods in an invoice that nobody has submitted. */
    async canSubmitInvoiceBeforeEndVisit(): Promise<boolean> {
      const { mapStore, settingsStore } = self.rootStore
      const clientId = mapStore.selectedClient?.client_id ?? ""
      self.setLoadingSubmitInvoice(true)
      try {
        const { type, items, return_items } = settingsStore.salesSetting.isPromotion
          ? // Without an answer there is no cart, and the visit can end without network.
            ((await self.environment.api.getPromotionBasket(clientId, "invoice").catch(() => null)) ?? {})
          : await SalesHelper.getSalesBasket({ id: `${clientId}invoiceinv` })
        return type === "invoice" && !!(items?.length || return_items?.length)
      } finally {
        self.setLoadingSubmitInvoice(false)
      }
    },
  }))
  .actions((self) => ({
    /**
     * Which of the selected client's baskets the end of the visit would throw away: the one of the van's goods ("inv"),
     * the one of an order ("msl"), or none.
     */
    async findOpenBasket(): Promise<"inv" | "msl" | undefined> {
      if (await self.canSubmitInvoiceBeforeEndVisit()) return "inv"
      const clientId = self.rootStore.mapStore.selectedClient?.client_id ?? ""
      for (const structure of ["inv", "msl"] as const) {
        const { items, return_items } = await SalesHelper.getSalesBasket({
          id: `${clientId}invoice${structure}`,
        })
        if (items?.length || return_items?.length) return structure
      }
      return undefined
    },
  }))
