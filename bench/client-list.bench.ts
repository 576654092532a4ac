import { openSearch } from "../e2e/steps"
import { scrolling, startApp, startDayAt } from "./browser"
import { compare } from "./compare"

const newPage = startApp(4590)

/** A phone that shows the list of its clients. */
const phone = async (clients: number) => {
  const page = await newPage()
  await startDayAt(page, `bench-${clients}`, { clients })
  await openSearch(page)
  // Back to the first page, which takes another search in between. Then through the first 400 clients.
  return scrolling(
    page,
    26_000,
    `(async () => {
      await stores.searchStore.searchClients("nobody", false)
      await new Promise((next) => setTimeout(next, 200))
      await stores.searchStore.searchClients("", false)
    })()`,
  )
}

compare(
  "scrolling the list of 50,000 clients, to 500",
  1.5,
  async () => ({ bare: await phone(500), ours: await phone(50_000) }),
  7,
)
