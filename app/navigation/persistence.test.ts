import { setLocaleLang } from "../i18n"
import { storage } from "../platform/storage"
import { keepPlace, readPlace } from "./persistence"

const entries = ["Home", "Calendar", "settingsScreen"].map((name) => ({ name, key: name }))
/** The navigator's state: the drawer with one entry open, and the screens `over` it. */
const place = (index: number, ...over: object[]) => ({
  index: over.length,
  routes: [{ name: "drawerStack", key: "1", state: { index, routes: entries } }, ...over],
})
const keep = (state: object) => keepPlace(state as Parameters<typeof keepPlace>[0])

test("a start comes back to an entry of the drawer, without what was chosen there", async () => {
  const client: Record<string, unknown> = { select: () => {} }
  client.self = client
  await keep(place(1, { name: "serviceScreen", key: "2", params: { client } }))
  const state = { index: 1, routes: entries.map(({ name }) => ({ name })) }
  expect(await readPlace()).toEqual({
    index: 1,
    routes: [{ name: "drawerStack", state }, { name: "serviceScreen" }],
  })
})

test.each([
  { title: "nothing is stored", stored: "" },
  { title: "it can't be read", stored: '{"index":0' },
  { title: "it names no open screen", stored: JSON.stringify(place(7)) },
  {
    title: "it names a screen that shows what was chosen",
    stored: JSON.stringify(place(1, { name: "clientScreen" })),
  },
  { title: "it names a screen that is gone", stored: JSON.stringify(place(1, { name: "oldScreen" })) },
])("a start begins at Home when $title", async ({ stored }) => {
  await storage.write("NAVIGATION_STATE", stored)
  expect(await readPlace()).toBeUndefined()
})

test("a start begins at Home in another language", async () => {
  await keep(place(1))
  expect(await readPlace()).toBeDefined()
  await setLocaleLang("ar")
  expect(await readPlace()).toBeUndefined()
})
