/*
 * The tag screen runs here inside a real navigator and real stores against a test office. One test
 * checks that ticks take effect through submitting and not through leaving, the other that pulling
 * the list down brings in a new tag.
 */
import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { Environment } from "../../../models/environment"
import { createRootStore } from "../../../models/root-store/root-store"
import { signedInPhone, startTestOffice } from "../../../services/api/testing"
import { MultiSelectTagsScreen } from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

/**
 * The namespace gives each test its own sign-in and its own tables. The tags are fetched before
 * rendering, and `home` lies below the tag screen so that there is something to go back to.
 */
const picker = async (namespace: string) => {
  const { api } = await signedInPhone(namespace)
  const stores = createRootStore(new Environment(api))
  await stores.tagStore.onPullToRefreshTags()
  const { navigation, view } = stacked({ home: Empty, tags: MultiSelectTagsScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const open = (kind: string) => act(async () => navigation.navigate("tags", { segments: [kind] }))
  return { ...stores, navigation, open, tags: office.world(namespace).tables.tags }
}

test("what was ticked counts once it is submitted, and never later by itself", async () => {
  const { tagStore, navigation, open } = await picker("ticked")
  const tick = (place: number) => act(async () => fireEvent.press(screen.getAllByRole("checkbox")[place]!))
  await open("client")
  await tick(0)
  await act(async () => fireEvent.press(screen.getByText(translate("common.submit"))))
  const submitted = tagStore.selectedTags.map(({ _id }) => _id)
  expect(submitted).toHaveLength(1)

  await open("client")
  // Changes both rows after the submission, the submitted one included, and then leaves without
  // submitting.
  await tick(0)
  await tick(1)
  await act(async () => navigation.goBack())
  // The end of a visit does the same.
  await tagStore.getSelectedTags()
  // Collecting the selection again must give the submitted ids, which shows that the abandoned
  // ticks were not left behind in storage.
  expect(tagStore.selectedTags.map(({ _id }) => _id)).toEqual(submitted)
})

test("who pulls the list down sees what came, also of the tags for photos", async () => {
  const { open, tags } = await picker("pulled-down")
  await open("photo")
  // Added after the list was loaded, so the refresh has to fetch it.
  tags.put({ tag: "Fridge", type: "photo", disabled: false })
  // The list is found by a prop that it passes on, and its refresh handler is called directly in
  // place of a pull.
  const [list] = screen.UNSAFE_getAllByProps({ keyboardDismissMode: "on-drag" })
  await act(async () => list!.props.refreshControl.props.onRefresh())
  expect(await screen.findByText("Fridge")).toBeOnTheScreen()
})
