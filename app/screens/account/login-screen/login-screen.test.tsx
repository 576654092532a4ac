import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import { openTestDatabase } from "../../../database/testing"
import { UserHelper } from "../../../helpers/user-helper"
import { en } from "../../../i18n/en"
import { createEnvironment, RootStoreProvider } from "../../../models"
import { createRootStore } from "../../../models/root-store/root-store"
import { secrets } from "../../../platform/secrets"
import { startTestOffice } from "../../../services/api/testing"
import { LoginScreen } from "./"

const mockScreen = { isKeptOn: false }
jest.mock("expo-keep-awake", () => ({
  useKeepAwake: () =>
    require("react").useEffect(() => {
      mockScreen.isKeptOn = true
      return () => {
        mockScreen.isKeptOn = false
      }
    }, []),
}))

const texts = en.loginScreen
let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())
beforeEach(async () => {
  await openTestDatabase()
  await secrets.remove("credentials")
})

const show = async () => {
  render(
    <RootStoreProvider value={createRootStore(await createEnvironment())}>
      <LoginScreen />
    </RootStoreProvider>,
  )
  await act(async () => {})
}
const field = (label: string) => screen.getByPlaceholderText(label)
const type = (label: string, text: string) => fireEvent.changeText(field(label), text)
const press = (role: "button" | "checkbox" | "radio", name: string) =>
  fireEvent.press(screen.getByRole(role, { name }))
const entries = () =>
  [texts.namespace, texts.username, texts.password].map((label) => field(label).props.value)

test("names are sent in their plain form, the password as it was typed", async () => {
  await show()
  press("button", texts.login)
  expect(await screen.findByText(texts.emptyNameSpace)).toBeOnTheScreen()
  expect(screen.getByText(texts.emptyPassword)).toBeOnTheScreen()

  type(texts.namespace, " Typed ")
  type(texts.username, "REP٧ ")
  type(texts.password, "Not Mine")
  press("checkbox", texts.loginAsAdmin)
  press("button", en.appDrawer.settings)
  press("radio", texts.sandbox)
  expect(screen.queryByText(texts.loginAsAdmin)).toBeNull()
  press("button", texts.loginWithSandbox)
  await screen.findByText("Wrong user name or password")

  // Unselects the sandbox, so production is used. The admin tick was cleared when the sandbox was chosen.
  press("radio", texts.sandbox)
  press("button", texts.login)
  await waitFor(() => expect(office.world("typed").calls("GET *")).toHaveLength(2))
  const sent = { "x-name-space": "typed", "user-username": "rep7", "user-password": "Not Mine" }
  const [sandbox, production] = office.world("typed").calls("GET *")
  expect(sandbox).toMatchObject({ headers: { ...sent, "is-test": "true" } })
  expect(production).toMatchObject({ headers: sent })
  expect(production?.headers).not.toHaveProperty("is-test")
})

test.each([
  { kept: "rana", filled: ["demo", "rana", "her password"] },
  { kept: "omar", filled: ["demo", "omar", ""] },
])("signed out by the system, $kept finds his own entries", async ({ kept, filled }) => {
  const remembered = { namespace: "demo", username: "rana", password: "her password" }
  await secrets.write("credentials", JSON.stringify(remembered))
  await new UserHelper().addOrUpdateUserData({ user_id: "u", namespace: "demo", user_name: kept })
  await new UserHelper().logoutUser()
  await show()
  await screen.findByText(new RegExp(`Hi ${kept}`))
  expect(entries()).toEqual(filled)
  expect(screen.getByRole("checkbox", { name: texts.loginAsAdmin })).toBeDisabled()

  type(texts.username, "rep")
  type(texts.password, "orvanta")
  press("button", texts.login)
  expect(screen.queryByText(texts.validating)).toBeNull()
  expect(office.world("demo").calls("GET *")).toEqual([])
})

test("a remembered password signs in its owner, is shown to nobody, and goes with his name", async () => {
  const remembered = { namespace: "demo", username: "rana", password: "her password" }
  await secrets.write("credentials", JSON.stringify(remembered))
  await show()
  const eye = () => screen.queryByRole("switch", { name: texts.showPassword })
  const tick = () => screen.getByRole("checkbox", { name: texts.remmberMe })
  await waitFor(() => expect(entries()).toEqual(["demo", "rana", "her password"]))
  expect([eye(), field(texts.password).props.secureTextEntry]).toEqual([null, true])
  expect(tick()).toBeChecked()

  fireEvent(field(texts.password), "focus")
  type(texts.password, "n")
  fireEvent.press(eye()!)
  expect(field(texts.password).props).toMatchObject({ value: "n", secureTextEntry: false })
  type(texts.password, "")
  fireEvent(field(texts.password), "blur")
  expect([eye(), field(texts.password).props.secureTextEntry]).toEqual([null, true])
  press("button", texts.login)
  await waitFor(() =>
    expect(office.world("demo").calls("GET *")).toMatchObject([
      { headers: { "user-username": "rana", "user-password": "her password" } },
    ]),
  )

  type(texts.username, "omar")
  expect(entries()).toEqual(["demo", "omar", ""])
  expect(tick()).not.toBeChecked()
})

test.each([
  {
    call: "latest-serial",
    told: "The numbers of your documents could not be fetched. Please try again later.",
  },
  { call: "tax", told: "The taxes could not be fetched. Please try again later." },
  { call: "day", told: "Your working day could not be fetched. Please try again later." },
])("a sign-in keeps the screen on, and names what it couldn't fetch: $call", async ({ call, told }) => {
  office.world("broken").fail({ call: `GET /sales/${call}`, status: 500 })
  await show()
  type(texts.namespace, "broken")
  type(texts.username, "rep")
  type(texts.password, "orvanta")
  press("button", texts.login)
  await waitFor(() => expect(mockScreen.isKeptOn).toBe(true))
  expect(await screen.findByText(told)).toBeOnTheScreen()
  expect(mockScreen.isKeptOn).toBe(false)
})
