/*
 * Tests the client form against a test back office that is started before the first test and
 * closed after the last. Several tests open the screen through `openForm`, which signs a phone in,
 * fills the client store and only then renders; they press what a user would press and look at the
 * screen and the store afterwards. Two others check the fields of a company without the screen.
 * The last one drives a navigation stack to see that two open forms don't mix up their clients.
 */
import { StackActions } from "@react-navigation/native"
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import { Field, FieldsFrame } from "../../../components/fields"
import { Empty, stacked } from "../../../components/navigating/testing"
import { database } from "../../../database/records"
import { Environment, RootStoreProvider } from "../../../models"
import { clientOf, type FormValues } from "../../../models/client-store/client-form"
import { createRootStore } from "../../../models/root-store/root-store"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { signedInPhone, startTestOffice } from "../../../services/api/testing"
import { AddClientScreen } from "./"
import { customEntry } from "./fields"
import { answersOf, kinds } from "./kinds"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

/**
 * The store gets its mode and values before the screen is rendered, because the form reads the
 * custom fields and `location_verified` only once, at its first render.
 */
const openForm = async (mode: "update" | "view", values: FormValues = {}) => {
  const { api } = await signedInPhone("form")
  // "Cash only" is selected as a filter of the client search.
  const tags = ["Cash only", "Wholesale"].map((tag) => ({ _id: tag, tag, type: "client" }))
  // Only index 0 is selected: "Cash only" gets true and "Wholesale" false. The test of the tag
  // picker relies on that difference.
  database().saveAll(
    "Tag",
    tags.map((tag, index) => ({ ...tag, is_selected: index === 0 })),
  )
  const { clientStore, ...stores } = createRootStore(new Environment(api))
  clientStore.updateMode(mode)
  clientStore.fillForm(values)
  const { unmount } = render(
    <RootStoreProvider value={{ clientStore, ...stores }}>
      {stacked({ addClientScreen: AddClientScreen }).view}
    </RootStoreProvider>,
  )
  // The screen asks for the tags as it mounts. Waiting for both keeps a test from opening the
  // picker before they are there.
  await waitFor(() => expect(stores.tagStore.clientTags).toHaveLength(2))
  return { api, clientStore, unmount }
}

const press = (name: RegExp) => fireEvent.press(screen.getByRole("button", { name }))
const fields = ["Name", "Country", "City", "State"]

// `open` names those of the four text fields that can be edited: only the name when the place is
// verified, none in view mode. Its length is also the expected number of "Update" texts, 1 in the
// first case and 0 in the second, where the header has no save action.
test.each([
  { title: "a verified place stays", mode: "update" as const, open: ["Name"] },
  { title: "who only looks changes nothing", mode: "view" as const, open: [] },
])("$title", async ({ mode, open }) => {
  const { clientStore, unmount } = await openForm(mode, { name: "Shop", location_verified: true })
  expect(fields.filter((name) => screen.getByLabelText(name).props.editable)).toEqual(open)
  expect(screen.getByRole("button", { name: /Select Location/ })).toBeDisabled()
  expect(screen.queryAllByText("Update")).toHaveLength(open.length)
  // Leaving the screen resets the client store, so "Shop" must be gone from it.
  unmount()
  expect(clientStore.client.name).toBe("")
})

// The same switch is pressed twice. After the first press the chain is emptied and its picker
// disabled; after the second "Big chain" has to be back with its id.
test("a client who becomes a chain leaves his own, and has it back where that was a mistake", async () => {
  const { clientStore } = await openForm("update", { chain: { _id: "c", name: "Big chain" } })
  fireEvent.press(screen.getByRole("switch", { name: /Is Chain/ }))
  expect(clientStore.client).toMatchObject({ isChain: true, chain: { _id: "", name: "" } })
  expect(screen.getByRole("button", { name: /Select Chain/ })).toBeDisabled()
  fireEvent.press(screen.getByRole("switch", { name: /Is Chain/ }))
  expect(clientStore.client).toMatchObject({ isChain: false, chain: { _id: "c", name: "Big chain" } })
})

// Three tags with different origins: "Old" is on the client but not among the stored tags, "Cash
// only" is selected in the database as a filter, and "Wholesale" is pressed here. Only the first
// and the last may end up on the client.
test("the picker begins with the client's tags: no filter joins them, and none gets lost", async () => {
  const old = { _id: "Old", tag: "Old", type: "client", is_selected: true }
  const { clientStore } = await openForm("update", { clientTags: [old] })
  press(/Select Client Tag/)
  await screen.findByRole("radio", { name: "Old", checked: true })
  expect(screen.getByRole("radio", { name: "Cash only" })).not.toBeChecked()
  fireEvent.press(screen.getByRole("radio", { name: "Wholesale" }))
  press(/Submit/)
  expect(clientStore.client.clientTags.map(({ tag }) => tag)).toEqual(["Old", "Wholesale"])
})

// The channels are asked for first but held back, and the specialities open in the meantime. When
// the channels arrive late, the heading must still be that of the specialities.
test("only the list that was asked for last opens", async () => {
  const { api } = await openForm("update")
  let answer = (_: Awaited<ReturnType<typeof api.getClientChannels>>) => {}
  jest.spyOn(api, "getClientChannels").mockReturnValue(
    new Promise((resolve) => {
      // A promise runs its executor at once, so `answer` is the real resolver before anything is
      // pressed.
      answer = resolve
    }),
  )
  press(/Select Channel/)
  press(/Speciality/)
  await screen.findByRole("heading", { name: "Speciality" })
  await act(async () => answer([]))
  expect(screen.getByRole("heading", { name: "Speciality" })).toBeOnTheScreen()
})

test("a number in a company's own field is seen, and goes back as it came", async () => {
  const { api } = await signedInPhone("number")
  const stores = createRootStore(new Environment(api))
  const field = { _id: "f", name: "Tables", local_name: "", key: "tables", type: "number", sources: null }
  // The value is the number 12. The input shows it as the text "12", but what goes to the back
  // office must be the number again.
  stores.clientStore.fillForm({ customFields: [{ ...field, value: 12 }] })
  render(
    <RootStoreProvider value={stores}>
      <FieldsFrame kinds={kinds} answers={answersOf(stores)}>
        <Field field={customEntry(field, 0)} />
      </FieldsFrame>
    </RootStoreProvider>,
  )
  expect(screen.getByLabelText("Tables").props.value).toBe("12")
  expect(clientOf(stores.clientStore.client).customFields).toEqual({ tables: 12 })
})

// The key "chain" also belongs to a fixed field of the client, and "switch" and "select" are types
// of fixed fields. Neither may turn a company's own field into one of those, so both types fall
// back to text.
test("a company's own field is filled by its type, whatever it is called", () => {
  const field = { _id: "f", name: "Chain", local_name: "", key: "chain", sources: null }
  const types = ["switch", "select", "media", "unknown"]
  expect(types.map((type) => customEntry({ ...field, type }, 0).type)).toEqual([
    "text",
    "text",
    "media",
    "text",
  ])
})

test("what was typed is still there after another client was looked at, and is saved for its own", async () => {
  const { stores, client } = await phoneAtClient("two forms")
  const { clientStore } = stores
  // Any client but the one whose form is filled in first. The `!` relies on the test data having a
  // second one.
  const other = database().list("Client", "client_id != $0", client.client_id).at(0)!
  const { navigation, view } = stacked({ order: Empty, addClientScreen: AddClientScreen })
  const open = (name: string) => act(async () => navigation.dispatch(StackActions.push(name)))
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(() => clientStore.setupUpdateMode())
  await open("addClientScreen")
  act(() => clientStore.updateClientDataByKey("comment", "Ring twice"))
  await open("order")
  await act(() => clientStore.setupViewMode(other.client_id))
  await open("addClientScreen")
  expect(clientStore).toMatchObject({ mode: "view", client: { name: other.name } })

  // Two steps back: the first closes the other client's form, the second the order screen between
  // the two forms. Then the first form is in front again, and its mode, name and unsaved comment
  // must have returned to the store.
  for (const _screen of ["other client", "order"]) await act(async () => navigation.goBack())
  expect(clientStore).toMatchObject({ mode: "update", client: { name: client.name, comment: "Ring twice" } })
  await act(async () => expect(await clientStore.updateClient()).toBe(true))
  // The URL has to end with the first client's id, although the store held the other client in
  // between.
  const [request] = database().list("UnSynced", 'type == "update-client"')
  expect(request?.url).toMatch(new RegExp(`${client.client_id}$`))
})
