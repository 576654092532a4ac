import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { Alert } from "react-native"
import Toast from "react-native-toast-message"
import { Empty, stacked } from "../../../components/navigating/testing"
import { database } from "../../../database/records"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { goesBack } from "../../../navigation/small-stacks"
import { startTestOffice } from "../../../services/api/testing"
import { until } from "../../../utils/testing"
import { FormDetails } from "."
import { kinds } from "./kinds"

jest.mock("expo-battery", () => ({ getBatteryLevelAsync: async () => 0.5 }))

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const told: string[] = []
jest.spyOn(Toast, "show").mockImplementation(({ text1 = "" }) => void told.push(text1))
const agree: typeof Alert.alert = (_title, _message, buttons = []) =>
  buttons.find(({ text }) => text === translate("formDetails.submit"))?.onPress?.()
const asked = jest.spyOn(Alert, "alert").mockImplementation(agree)
const pressSubmit = () => fireEvent.press(screen.getByRole("button", { name: translate("common.submit") }))

/** Opens the company's last form, which has all kinds of fields, and presses its submit button. */
const submitUntouched = async (namespace: string, changeOf: (fields: object[]) => object | undefined) => {
  const { stores } = await phoneAtClient(namespace)
  const company = office.world(namespace)
  const form = company.tables.forms.slice().at(-1)!
  const change = changeOf(form.fields as object[])
  if (change) company.tables.forms.put({ _id: form._id, ...change })
  // Before the visit, since its start can also fetch forms.
  else company.fail({ call: "GET *", status: 500, times: 0 })
  await stores.visitStore.startVisit()
  // The previous test's visit may have fetched forms, too.
  if (!change) database().deleteAll("Form")
  stores.formStore.updateSelectedFormData({ formId: form._id, formTitle: "Form" })
  const { view } = stacked({ formDetailsScreen: FormDetails })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(() => until(() => stores.formStore.isDone || stores.formStore.hasError))
  told.splice(0)
  await act(async () => {
    pressSubmit()
    await until(() => told.length)
  })
  return () => company.calls("POST /sales/activity-form-result")
}

test("fields that nobody touched are sent as empty as their kind is; pictures and unknown kinds are left out", async () => {
  const sent = await submitUntouched("untouched", (fields) => ({
    fields: [...fields, { key: "new", name: "New", type: "hologram" }],
  }))
  expect(told).toEqual([translate("formDetails.formSubmitted")])
  await until(() => sent().length)
  const { results } = sent()[0]!.body as { results: Record<string, { value: unknown }> }
  expect(Object.entries(results).map(([key, { value }]) => [key, value])).toEqual([
    ["text", ""],
    ["number", ""],
    ["list", ""],
    ["multi_select", []],
    ["date", ""],
    ["boolean", false],
    ["product_barcode_scan", ""],
    ["barcode_scan", ""],
  ])
})

test("a second press before the question shows asks nothing once more", async () => {
  asked.mockClear().mockImplementationOnce((...question) => {
    void Promise.resolve()
      .then(pressSubmit)
      .then(() => agree(...question))
  })
  await submitUntouched("pressed twice", (fields) => ({ fields }))
  expect(told).toEqual([translate("formDetails.formSubmitted")])
  expect(asked).toHaveBeenCalledTimes(1)
})

test("a number is sent as it was typed, in the digits of the back office", () => {
  const sent = ["٤٫٢", "1,000", "-18\n"].map((typed) => kinds.number?.toSend?.(typed))
  expect(sent).toEqual(["4.2", "1,000", "-18"])
})

test("a barcode that is typed is the one that a scanner reads", async () => {
  const { stores } = await phoneAtClient("typed barcode")
  const form = office.world("typed barcode").tables.forms.slice().at(-1)!
  stores.formStore.updateSelectedFormData({ formId: form._id, formTitle: "Form" })
  render(
    <RootStoreProvider value={stores}>{stacked({ formDetailsScreen: FormDetails }).view}</RootStoreProvider>,
  )
  await act(() => until(() => stores.formStore.isDone))
  const barcode = () => stores.formStore.rows.find(({ type }) => type === "barcode_scan")!
  fireEvent.changeText(screen.getByLabelText(barcode().name), "٦٢٩١٠٤١")
  expect(barcode().payload).toBe("6291041")
})

test.each([
  {
    form: "a required answer is missing",
    change: (fields: object[]) => ({ fields: fields.map((field) => ({ ...field, required: true })) }),
    told: "formsScreen.pleaseFillAllFields",
  },
  { form: "its questions could not be loaded", change: () => undefined, told: "clientScreen.refreshFormJob" },
] as const)("a form isn't submitted when $form", async ({ form, change, told: words }) => {
  const sent = await submitUntouched(form, change)
  expect(told).toEqual([translate(words)])
  expect(sent()).toEqual([])
})

test("a form is still open after another one, on a work order from a notification", async () => {
  const { stores } = await phoneAtClient("two forms")
  const { navigation, view } = stacked(
    { client: Empty, order: Empty, formDetailsScreen: FormDetails },
    goesBack,
  )
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  const [first, second] = office.world("two forms").tables.forms.slice(0, 2)
  for (const [from, form] of [
    ["client", first],
    ["order", second],
  ] as const) {
    await act(async () => navigation.navigate(from))
    stores.formStore.updateSelectedFormData({ formId: form!._id, formTitle: `${form!.name}` })
    await act(async () => navigation.navigate("formDetailsScreen", { form_id: form!._id }))
    await act(() => until(() => stores.formStore.rows.length))
  }
  for (const _screen of ["second form", "order"]) await act(async () => navigation.goBack())
  expect(navigation.getCurrentRoute()?.params).toEqual({ form_id: first!._id })
  expect(stores.formStore.selectedFormData.formId).toBe(first!._id)
})
