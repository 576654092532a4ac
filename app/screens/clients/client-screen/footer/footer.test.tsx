import { NavigationContainer } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { applySnapshot } from "mobx-state-tree"
import { Alert } from "react-native"
import Toast from "react-native-toast-message"
import { Empty } from "../../../../components/navigating/testing"
import { database } from "../../../../database/records"
import { type TxKey, translate } from "../../../../i18n"
import { type RootStore, RootStoreProvider } from "../../../../models"
import { seller } from "../../../../models/sales-store/testing"
import { permit, phoneAtClient } from "../../../../models/visit-store/testing"
import { navigate, navigationRef } from "../../../../platform/navigate"
import { startTestOffice } from "../../../../services/api/testing"
import { until } from "../../../../utils/testing"
import { Footer } from "./footer"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

/** The messages that were shown, and the button to press in each question. */
let told: string[] = []
let answers: TxKey[] = []
beforeEach(() => {
  told = []
  answers = []
})
jest.spyOn(Toast, "show").mockImplementation(({ text1 = "" }) => void told.push(text1))
jest.spyOn(Alert, "alert").mockImplementation((title, message, buttons = []) => {
  told.push(title || message || "")
  const answer = translate(answers.shift() ?? "common.cancel")
  buttons.find(({ text }) => text === answer)?.onPress?.()
})

const Stack = createNativeStackNavigator()
const place = () => navigationRef.getCurrentRoute()?.name

type Phone = Pick<Awaited<ReturnType<typeof phoneAtClient>>, "stores" | "client">
const visit = async (namespace: string, phone?: Phone) => {
  const { stores, client } = phone ?? (await phoneAtClient(namespace))
  await stores.visitStore.startVisit()
  render(
    <RootStoreProvider value={stores}>
      <NavigationContainer ref={navigationRef}>
        <Stack.Navigator>
          <Stack.Screen name="map" component={Empty} />
          <Stack.Screen name="client" component={Footer} />
          <Stack.Screen name="basket" component={Empty} />
        </Stack.Navigator>
      </NavigationContainer>
    </RootStoreProvider>,
  )
  act(() => navigate("client"))
  const end = () =>
    act(async () => {
      const button = screen.getByRole("button")
      fireEvent.press(button)
      // A second press right after the first one must do nothing.
      fireEvent.press(button)
      await until(() => told.length)
    })
  return {
    stores,
    clientId: client.client_id,
    end,
    ends: () => office.world(namespace).calls("PUT /sales/visit"),
  }
}

const basket = (kind: string, cart: object) => (_stores: unknown, clientId: string) =>
  database().save("SalesCart", { id: `${clientId}${kind}`, cart: JSON.stringify(cart) })
const fillBasket = basket("invoiceinv", { type: "invoice", items: [{ qty: 1 }] })
const answerTemplate = () =>
  database().save("Sources", { _id: "template", source_id: "template", values: "answers" })

const count = {
  _id: "count",
  shelf_qun: "4",
  product_id: "labneh",
  shelf_price: "",
  store_qun: "",
  exp_date: "",
}

const requireItemStatus = (stores: RootStore) => {
  database().save("Product", { _id: "labneh", name: "Labneh", active: true, createdAt: "", updatedAt: "" })
  askForItemStatus(stores)
}
const askForItemStatus = (stores: RootStore) => {
  const { representativeStore } = stores
  representativeStore.updateRepData({ ...representativeStore.repData, modules: ["Item Status"] })
  permit(stores, { repCanEndVisitWithoutSubmittingItemStatus: false })
}

const unfinished: { left: string; told: TxKey; leave: (stores: RootStore, clientId: string) => unknown }[] = [
  {
    left: "a required job",
    told: "generalErrors.jobsNotDone",
    leave: ({ visitStore }) => {
      const { visitJobsCategories: [category] = [], ...running } = visitStore.currentVisitData
      const jobs = category?.jobs?.map((job, index) => ({ ...job, is_required: index === 1 }))
      visitStore.updateCurrentVisitData({ ...running, visitJobsCategories: [{ ...category, jobs }] })
    },
  },
  {
    left: "an open audit",
    told: "activitiesTab.youHaveAnOpenAudit",
    leave: () => database().save("ProductsInventory", { _id: "audit", _inv: [count] }),
  },
  {
    left: "goods of the van",
    told: "salesOrderScreen.checkInvoiceBeforeEndVisit",
    leave: fillBasket,
  },
  {
    left: "returned goods",
    told: "salesOrderScreen.checkInvoiceBeforeEndVisit",
    leave: basket("invoiceinv", { type: "invoice", items: [], return_items: [{ qty: 1 }] }),
  },
  {
    left: "an order",
    told: "salesOrderScreen.checkInvoiceBeforeEndVisit",
    leave: basket("invoicemsl", { type: "proforma", items: [{ qty: 1 }] }),
  },
  {
    left: "answers about the shelves",
    told: "retailExcution.checkEntriesBeforeEndVisit",
    leave: answerTemplate,
  },
  {
    left: "no item status",
    told: "productSelection.fillItemStatusBeforeEndingVisit",
    leave: requireItemStatus,
  },
  {
    left: "no product line",
    told: "activitiesTab.productLinesWarning",
    leave: ({ settingsStore, visitStore }) => {
      applySnapshot(settingsStore, { visit: { manual_product_line_selection: true } })
      // As after a restart of the application, if the visit is ended from its work order.
      visitStore.updateCrossProductLines([])
    },
  },
]

test.each(unfinished)("nobody leaves $left behind unasked", async ({ left, told: text, leave }) => {
  const { stores, clientId, end, ends } = await visit(left)
  await act(async () => leave(stores, clientId))
  answers = ["common.cancel"]
  await end()
  expect(told).toEqual([translate(text)])
  expect(stores.visitStore.currentVisitData.visitId).toBeTruthy()
  expect(ends()).toEqual([])
})

test.each<{ title: string; given: TxKey[]; asked: number; ends: boolean; at: string }>([
  {
    title: "who wants to end it in spite of everything does so",
    given: ["activitiesTab.endVisit", "activitiesTab.endVisit", "activitiesTab.endVisit"],
    asked: 3,
    ends: true,
    at: "map",
  },
  {
    title: "a last cancel counts",
    given: ["activitiesTab.endVisit", "common.cancel"],
    asked: 2,
    ends: false,
    at: "client",
  },
  {
    title: "the way to the basket stays open under the last question",
    given: ["salesOrderCartScreen.backToCart", "activitiesTab.endVisit", "common.cancel"],
    asked: 3,
    ends: false,
    at: "basket",
  },
])("a visit with a basket and open answers: $title", async ({ title, given, asked, ends: isEnded, at }) => {
  const { clientId, end, ends } = await visit(title)
  fillBasket(undefined, clientId)
  answerTemplate()
  answers = [...given]
  await end()
  await act(() => until(() => ends().length === Number(isEnded) && place() === at))
  expect(told).toHaveLength(asked)
  expect(database().list("SalesCart")).toHaveLength(isEnded ? 0 : 1)
})

test("whose visit ends by itself while he is asked whether to end it isn't told that he can't", async () => {
  const { stores, end, ends } = await visit("driving off")
  permit(stores, { autoCloseVisitWhenOutOfGeofence: true })
  let answer = () => {}
  jest.mocked(Alert.alert).mockImplementationOnce((_title, message = "", [, yes] = []) => {
    told.push(message)
    answer = () => yes?.onPress?.()
  })
  await end()
  await act(() => stores.mapStore.endVisitAutomatically("out_of_geofence"))
  answers = ["common.ok"]
  await act(async () => answer())
  await act(() => until(() => ends().length && told.length > 1))
  expect(told).toEqual([
    translate("activitiesTab.areYouSureYouWantEndVisit"),
    translate("notifications.geofenceNotificationTitle"),
  ])
})

test("the end of a visit isn't offered where the item status is compulsory", async () => {
  const { stores, end } = await visit("compulsory")
  await act(async () => requireItemStatus(stores))
  let offered: unknown[] = []
  jest.mocked(Alert.alert).mockImplementationOnce((_title, message = "", buttons = []) => {
    told.push(message)
    offered = buttons.map(({ text }) => text)
    buttons[0]?.onPress?.()
  })
  await end()
  expect(offered).toEqual([translate("common.cancel"), translate("productSelection.goToItemStatus")])
})

test("who has no products on the phone, of which he could tell the status, isn't kept in the visit", async () => {
  const { stores, end } = await visit("no products")
  await act(async () => askForItemStatus(stores))
  await end()
  expect(told).toEqual([translate("activitiesTab.areYouSureYouWantEndVisit")])
})

test("who steps back while it is looked whether anything is open still gets to his basket, and to the end of his visit", async () => {
  const { stores, clientId, ends } = await visit("in a hurry")
  act(() => stores.visitStore.updateVisitFeedbackOptions([{ _id: "bought", label: "Bought" }]))
  fillBasket(undefined, clientId)
  const endInAHurry = () => {
    act(() => navigate("client"))
    fireEvent.press(screen.getByRole("button"))
    act(() => navigate("map"))
  }
  // The representative was making a cash invoice.
  act(() => {
    stores.salesStore.openCheckout(true)
    stores.salesStore.resetStore()
  })
  answers = ["salesOrderCartScreen.backToCart"]
  endInAHurry()
  await act(() => until(() => place() === "basket"))
  expect(stores.salesStore.cashSalesInvoice).toBe(true)
  answers = ["activitiesTab.endVisit", "activitiesTab.endVisit"]
  endInAHurry()
  await act(() => until(() => ends().length))
  expect(stores.visitStore.currentVisitData).toEqual({})
})

test("a cart that comes late takes nobody away from what he has gone on with", async () => {
  const phone = await seller(office, "late cart", { pricedBy: "live" })
  await phone.open("salesInvoice")
  await phone.add(0, 2)
  phone.salesStore.resetStore()
  const { end } = await visit("late cart", phone)
  phone.world.fail({ call: "GET /sales/cart", delayMs: 300, times: 0 })
  const settingUp = jest.spyOn(phone.salesStore, "setupBasket")
  answers = ["salesOrderCartScreen.backToCart"]
  await end()
  await act(() => until(() => settingUp.mock.calls.length))
  act(() => navigate("map"))
  await act(() => settingUp.mock.results[0]?.value)
  expect(place()).toBe("map")
})

test("whoever only took goods back finds them when he goes back to his cart", async () => {
  const phone = await seller(office, "returns only")
  await phone.open("salesReturn")
  await phone.add(0, 2)
  phone.salesStore.resetStore()
  const { end } = await visit("returns only", phone)
  answers = ["salesOrderCartScreen.backToCart"]
  await end()
  await act(() => until(() => place() === "basket"))
  expect(phone.quantities()).toEqual([2])
})
