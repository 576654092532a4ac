import { ar } from "./ar"
import { en } from "./en"

type Table = { [name: string]: string | Table }

const texts = (table: Table, path = ""): Record<string, string> =>
  Object.assign(
    {},
    ...Object.entries(table).map(([name, value]) =>
      typeof value === "string" ? { [path + name]: value } : texts(value, `${path}${name}.`),
    ),
  )
const english = texts(en)
const arabic = texts(ar)

const keys = (list: Record<string, string>) =>
  Object.entries(list)
    .flatMap(([section, names]) => names.split(" ").map((name) => `${section}.${name}`))
    .sort()

// Texts that no screen shows.
const onlyEnglish = keys({
  common: "good poor medium completed",
  salesOrderVariantsScreen: "optional",
  invoiceReturnScreen: "addedToCart failAdd noEnoughItems invoiceItem returnItem reviewAndSubmit emptyCart",
  "SalesScreen.salesActivity.reports": "title description",
  clientChequePaymentScreen: "repCanCreateFreePayments",
  bluetooth: "devices foundDevices openBlutooth",
  ptintingScreens: "devices foundDevices pairedDevices openBlutooth connecting connected print errorParing",
  printScreen: "totalInvoices totalReturns",
  retailExcution: "backToRetailExecutions",
  assets: "workOrderRequest",
  workOrders: "createdDate",
})
const onlyArabic = keys({
  mapViewScreen: "gatheringLocationInfo makeSureYouAreCloseToClient",
  VurodEziScreen: "headerTitle",
  "VurodEziScreen.vurodEziActivity.transfers": "title description",
  "VurodEziScreen.vurodEziActivity.return": "title description",
  "VurodEziScreen.vurodEziActivity.invoice": "title description",
  "VurodEziScreen.vurodEziActivity.Data": "title description",
  invoiceReturnScreen: "netAmount totalAmount totalTax totalDiscount taxableSubtotal subtotalAmount",
  salesReprotScreen: "GrandTotal",
  printScreen: "totalInvoice totalReturn",
  retailExcution: "backToRetailExecution",
})

test("no other text is missing in either language", () => {
  expect(
    Object.keys(english)
      .filter((key) => !(key in arabic))
      .sort(),
  ).toEqual(onlyEnglish)
  expect(
    Object.keys(arabic)
      .filter((key) => !(key in english))
      .sort(),
  ).toEqual(onlyArabic)
})

test("both languages fill in the same values", () => {
  const placeholders = (list: Record<string, string>) =>
    Object.fromEntries(
      Object.entries(list).flatMap(([key, text]) => {
        const names = text.match(/{{\w+}}/g)
        return names ? [[key, names]] : []
      }),
    )
  expect(Object.keys(placeholders(english)).length).toBeGreaterThan(10)
  expect(placeholders(arabic)).toEqual(placeholders(english))
})

test.each([en, ar])("texts that name a route or a choice differ from each other (%#)", (table) => {
  const { settings, ...routes } = table.appDrawer
  const { pay, return: giveBack, shareAndPrint } = table.ClientInvoiceDetailsScreen
  for (const labels of [Object.values(routes), [pay, giveBack, shareAndPrint, table.common.cancel]])
    expect(new Set(labels).size).toBe(labels.length)
})
