import { scrolling, startApp, startDayAt } from "./browser"
import { compare } from "./compare"

const newPage = startApp(4591)

/** A phone with the open catalogue, and this many lines in the basket. */
const phone = async (lines: number) => {
  const page = await newPage()
  await startDayAt(page, `bench-${lines}`, { products: 10_000 })
  await page.evaluate(`(async () => {
    const { mapStore, salesStore, searchStore } = stores
    await searchStore.searchClients("", false)
    await mapStore._updateSelectedClient(searchStore.clients[0].client_id)
    navigationRef.navigate("salesScreen", { route: "salesOrder" })
    while (!salesStore.products.length || !salesStore.invoiceHeader.type) await new Promise((next) => setTimeout(next, 50))
    const products = salesStore.products.flatMap(({ data }) => data).slice(0, ${lines})
    const filled = salesStore.invoice.copy()
    const lines = []
    for (const { _id } of products) {
      await salesStore.getProductVariants(_id)
      lines.push({ ...salesStore.calculationSdk.items[0] })
    }
    filled.load(lines)
    salesStore.updateInvoice(filled)
  })()`)
  await page.getByRole("tab").first().click()
  return scrolling(page, 20_000, `document.querySelector("[role=tab]").click()`)
}

compare(
  "scrolling the catalogue beside 200 lines, to none",
  1.1,
  async () => ({ bare: await phone(0), ours: await phone(200) }),
  15,
)
