import { database, written } from "../../database/records"
import { keepBasket, SalesHelper } from "../../helpers/sales-helper"
import { documentKind, documentKinds, type Structure } from "../../sales/documents"
import { type DocumentRecord, INVOICE } from "../../sales/invoice"
import type { Line } from "../../sales/line"
import { setUpBasket } from "./basket-setup"
import type { KeptBasket } from "./kept-basket"

/** Clears kept baskets of goods that can't be had any more: the representative has another van or another sales list. */
export const lostGoods = (self: KeptBasket) => {
  /** Takes these lines out of all clients' baskets. What comes back at the same client stays. */
  const drop = (from: Structure, isLost: (line: Line) => boolean): Promise<void> =>
    self.inTurn(async () => {
      const { isPromotion = false } = self.rootStore.settingsStore.salesSetting
      const kinds = Object.values(documentKinds).filter(
        ({ basketStructure, structure }) => structure === from && basketStructure !== "return",
      )
      for (const { basketStructure, structure } of kinds) {
        const { endsWith, lines, load } = documentKind(basketStructure, structure)
        const name = basketStructure + structure
        for (const { id } of database().select("SalesCart", ["id"], "id ENDSWITH $0", name)) {
          const kept = (await SalesHelper.getSalesBasket({ id })) as Partial<DocumentRecord>
          // A transfer whose answer got lost is sent again as it was, or it could be made twice.
          if (kept.transferredWith || !kept[lines]?.some(isLost)) continue
          const document = new INVOICE().copy(kept)
          document[load](document[lines].filter((line) => !isLost(line)))
          const cart = JSON.stringify(document)
          const isCartChanged = isPromotion && basketStructure === "invoice"
          // An invoice and a return are one document.
          const ids = endsWith === "checkout" ? [id, id.replace(name, "returnmsl")] : [id]
          await written((db) => {
            for (const key of ids) keepBasket(db, { id: key, cart, isCartChanged })
          })
          if (!ids.includes(self.shownKey)) continue
          self.updateShownKey("")
          await setUpBasket(self, true)
        }
      }
    })

  return {
    /** Another van doesn't carry what was taken from the former one. */
    dropVanGoods: () => drop("inv", () => true),
    /** Another sales list may lack what was ordered from the former one. */
    dropUnlistedGoods: () =>
      drop(
        "msl",
        ({ variant }) => !database().list("MslSale", "variant_id == $0", variant.variant_id).length,
      ),
  }
}
