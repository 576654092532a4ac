import { translate } from "../../i18n"
import { reporting } from "../../utils/failures"
import { generateSyncId } from "../../utils/ids"
import { showToast } from "../../utils/toast"
import { setUpBasket } from "./basket-setup"
import { emptied, type KeptBasket, keep, settled } from "./kept-basket"

/** Goods that the van exchanges with a warehouse. Both ends must know of it at once, so it isn't queued. */
export const transfers = (self: KeptBasket) => {
  /** The same goods and the same warehouse are one transfer, also when its first answer was lost. */
  const oneTransfer = async (warehouse: string) => {
    if (self.invoice.transferredWith !== warehouse) {
      self.updateInvoice(self.invoice.copy({ sync_id: generateSyncId(), transferredWith: warehouse }))
      await keep(self, self.task, self.invoice, settled)
    }
    return self.invoice.sync_id
  }

  const send = async (type: "load" | "unload") => {
    const lines = self.invoice[self.kind.lines]
    // A second press comes after the first has taken everything.
    if (!lines.length) return false
    const { origin_warehouse: van, creator, company_namespace } = self.invoiceHeader
    const warehouse = self.rootStore.salesTransferStore.selectedWarehouse._id ?? ""
    const sync_id = await oneTransfer(warehouse)
    const comment = self.invoice.comment || self.invoiceComment
    await self.environment.api.submitLoad({
      sync_id,
      type,
      ...(type === "load" ? { from: warehouse, to: van, comment } : { from: van, to: warehouse }),
      creator: { ...creator },
      variants: lines.map((line) => ({
        ...line,
        _id: line.variant.product_id,
        variant_id: line.variant.variant_id,
      })),
      company_namespace,
      time: Date.now(),
    })
    // The goods have changed hands: from here on nothing can fail any more.
    const done = (what: string, work: () => unknown) => reporting(`${what} after a transfer`, work)
    await done("emptying the basket", () => keep(self, self.task, emptied, settled))
    self.updateMedia([])
    self.updateInvoiceComment("")
    const everything = { from_updatedAt: "0", disabled: false }
    await done("fetching the stock", () => self.getAndUpdateAllVurodEziInventory(everything))
    await done("listing the transfers", () => {
      self.rootStore.salesTransferStore.updatePageNumber(1)
      return self.rootStore.salesTransferStore.getTransfers()
    })
    await setUpBasket(self)
    return true
  }

  const submit = async (type: "load" | "unload", problem: string) => {
    try {
      return await self.following(() => self.inTurn(() => send(type)))
    } catch {
      const isOnline = self.rootStore.networkInfoStore.isConnected
      const reason = isOnline ? "common.errorOccurredTryAgain" : "netInfo.poorConnection"
      showToast(translate(reason), null, 2500, "danger")
      throw new Error(problem)
    }
  }

  return {
    submitLoad: (): Promise<boolean> => submit("load", "error while submit the order"),
    submitUnload: (): Promise<boolean> => submit("unload", "error while submint the order"),
  }
}
