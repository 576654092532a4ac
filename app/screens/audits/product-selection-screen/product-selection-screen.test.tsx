/*
 * Runs the selection screen against a test office that is started once for all tests, with a phone
 * whose visit at a client has begun. Each test saves products to the local database, renders the
 * screen in a small navigation stack and looks at the calls that reached the office. Those calls
 * are looked up by company name, so each test uses a name of its own.
 */
import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { database } from "../../../database/records"
import { VisitHelper } from "../../../helpers/visit-helper"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { until } from "../../../utils/testing"
import { ProductSelectionScreen } from "."

// Replaces the native battery module, which can't run under Jest, with a fixed level.
jest.mock("expo-battery", () => ({ getBatteryLevelAsync: async () => 0.5 }))

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("a job that was just done leads back to the others, and asks for no more products", async () => {
  const { stores } = await phoneAtClient("item status job")
  await stores.visitStore.startVisit()
  const labneh = { _id: "labneh", name: "Labneh", active: true, createdAt: "1", updatedAt: "1" }
  database().save("Product", labneh)
  const { navigation, view } = stacked({ jobs: Empty, productSelectionScreen: ProductSelectionScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const job = { job: true, job_id: "j1", job_category_id: "c1", product_id: labneh._id }
  await act(async () => navigation.navigate("productSelectionScreen", job))
  // The job's product is selected asynchronously, and submit does nothing while the selection is
  // empty, so the press below has to wait for it.
  await act(() => until(() => stores.productSelectionStore.selectedProducts.length))

  // A function and not a value, so that each poll reads the calls afresh.
  const sent = () => office.world("item status job").calls("POST /sales/activity-item-status")
  await act(async () => {
    fireEvent.press(screen.getByRole("button", { name: translate("common.submit") }))
    await until(() => sent().length)
  })
  // The test never navigates back itself, so arriving here shows that the screen closed after
  // sending.
  await act(() => until(() => navigation.getCurrentRoute()?.name === "jobs"))
})

test("what was said for a job is its own when it is sent from the client's menu; a job that was only opened isn't done", async () => {
  const company = "item status from the menu"
  const { stores } = await phoneAtClient(company)
  await stores.visitStore.startVisit()
  const { productSelectionStore: store, jobStore, visitStore } = stores
  const toDo = { type: 10, description: "", is_required: true, done: false }
  // Each job shares its id with its product, so "Said" stands for both in the expectations below.
  const jobs = ["Said", "Seen"].map((_id) => ({ ...toDo, _id, product_id: _id }))
  for (const { _id } of jobs)
    database().save("Product", { _id, name: _id, active: true, createdAt: "1", updatedAt: "1" })
  const category = { _id: "c1", name: "Today", jobs }
  // The visit id exists because startVisit was awaited above.
  await new VisitHelper().replaceJobs(visitStore.currentVisitData.visitId!, [category])

  const { navigation, view } = stacked({ menu: Empty, productSelectionScreen: ProductSelectionScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const submitted = { name: translate("common.submit") }
  for (const job of jobs) {
    await act(() => jobStore.openJob(category, job, navigation.navigate))
    fireEvent.press(await screen.findByText(job._id))
    // Saving the answer is what begins a job. For "Seen" the sheet is opened and then left without
    // saving.
    if (job._id === "Said")
      fireEvent.press(await screen.findByRole("button", { name: translate("productSelection.save") }))
    await act(async () => navigation.goBack())
  }
  // Opened without parameters, so the request itself names no job.
  await act(async () => navigation.navigate("productSelectionScreen"))
  // Copies the first selected product's answer to "Seen", with the feedback emptied.
  await act(async () => store.addProduct({ ...store.selectedProducts[0]!, product: "Seen", feedback: "" }))
  fireEvent.press(screen.getByRole("button", submitted))
  const sent = () => office.world(company).calls("POST /sales/activity-item-status")
  await act(() => until(() => sent().length === 2))
  const bodies = sent().map(({ body }) => Object(body))
  // Sorted, because the order of the two calls doesn't matter. A body without a job id counts as
  // an empty string, so "Seen" must have been sent without its job.
  expect(bodies.map(({ items, job_id }) => [items[0].product, job_id ?? ""]).sort()).toEqual([
    ["Said", "Said"],
    ["Seen", ""],
  ])
})
