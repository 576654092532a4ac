import { database, written } from "../../database/records"
import { keepBasket, SalesHelper } from "../../helpers/sales-helper"
import { documentKind, documentKinds, type Structure } from "../../sales/documents"
import { type DocumentRecord, INVOICE } from "../../sales/invoice"
import type { Line } from "../../sales/line"
import { setUpBasket } from "./basket-setup"
import type { KeptBasket } from "./kept-basket"

/** Removes goods from the kept baskets after a change of the representative's van or sales list. */
export const lostGoods = (self: KeptBasket) => {
  /** Removes these lines from the baskets of all clients. Returned goods stay. */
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
          // A transfer without an answer is sent again unchanged, or the back office could make it twice.
          if (kept.transferredWith || !kept[lines]?.some(isLost)) continue
          const document = new INVOICE().copy(kept)
          document[load](document[lines].filter((line) => !isLost(line)))
          const cart = JSON.stringify(document)
          const isCartChanged = isPromotion && basketStructure === "invoice"
          // An invoice and a return are one document, which is kept under both keys.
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
    /** The new van doesn't have the goods of the former one. */
    dropVanGoods: () => drop("inv", () => true),
    /** The new sales list may lack products of the former one. */
    dropUnlistedGoods: () =>
      drop(
        "msl",
        ({ variant }) => !database().list("MslSale", "variant_id == $0", variant.variant_id).length,
      ),
  }
}
