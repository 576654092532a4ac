import { database } from "../../database/records"
import type { DocumentRoute } from "../../sales/documents"
import type { startTestOffice } from "../../services/api/testing"
import { permit, phoneAtClient } from "../visit-store/testing"

type Office = Awaited<ReturnType<typeof startTestOffice>>
type Company = {
  /** With promotions the back office prices the baskets: at each change, or when it is asked to. */
  pricedBy?: "live" | "request"
}

/** A representative who sells, with all sales data, at a client. */
export const seller = async (office: Office, namespace: string, { pricedBy }: Company = {}) => {
  const world = office.world(namespace)
  const [sales] = world.tables.settings.slice(0, 1)
  world.tables.settings.put({ _id: sales!._id, promotions: { promotions_enabled: Boolean(pricedBy) } })
  const phone = await phoneAtClient(namespace)

  const begin = async (stores: typeof phone.stores) => {
    await stores.settingsStore.loadAndSaveSettings()
    permit(stores, { repCanSkipCartCalculationUntilCheckout: pricedBy === "request" })
    const { salesStore } = stores
    const lines = () => salesStore.invoice[salesStore.kind.lines]
    return {
      stores,
      salesStore,
      /** Opens the basket of a kind of document. */
      async open(route: DocumentRoute) {
        salesStore.setupStructure(route)
        await salesStore.setupBasket()
      },
      /** Adds the first variant of a product, in the unit that holds `factor` pieces. */
      async add(product: number, qty = 1, factor = 1) {
        const { _id } = world.tables.products.slice(product, product + 1)[0]!
        await salesStore.getProductVariants(_id)
        salesStore.updateMesureUnit(salesStore.measureUnits.find((unit) => unit.factor === factor)!)
        salesStore.assignVaraintQuantity(0, qty)
        await salesStore.addToBasket(salesStore.calculationSdk[salesStore.kind.lines][0]!)
      },
      lines,
      quantities: () => lines().map(({ qty }) => qty),
    }
  }

  const first = await begin(phone.stores)
  await first.salesStore.syncSales("login")
  return {
    ...first,
    world,
    client: phone.client,
    /** The application is killed and opened again, at the same client. */
    async restart() {
      const stores = await phone.restart()
      await stores.mapStore._updateSelectedClient(phone.client.client_id)
      return begin(stores)
    },
    /** What the van holds of the first variant of a product. */
    inVan(product: number) {
      const { _id } = world.tables.products.slice(product, product + 1)[0]!
      return database().list("SalesInventory", "product_id == $0", _id).at(0)?.qty
    },
    posted: (path: string) => world.calls(`POST /sales/${path}`),
  }
}
