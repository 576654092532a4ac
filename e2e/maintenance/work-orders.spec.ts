import { expect, type Page, test } from "@playwright/test"
import { addProduct, inBasket, press } from "../sales/steps"
import {
  answer,
  chooseDay,
  cutBackOffice,
  endVisit,
  expectToast,
  type Lang,
  openApp,
  received,
  recordsOf,
  signIn,
  startDay,
  takePhoto,
  texts,
} from "../steps"

type Order = {
  _id: string
  name: string
  local_name: string
  status: string
  client: string
  due_date: number
  assets: string[]
}
type Client = { _id: string; name: string; lat: number; lng: number }

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true })
const openWorkOrders = (page: Page, lang: Lang) => button(page, texts[lang].workOrders.workOrders).click()
const nameOf = ({ name, local_name }: Pick<Order, "name" | "local_name">, lang: Lang) =>
  lang === "ar" ? local_name : name

for (const lang of ["en", "ar"] as Lang[]) {
  const { activitiesTab, appDrawer, common, photoScreen, workOrders } = texts[lang]

  /** Signs in at the place of the client of an open work order, and opens the order. */
  const visitOrder = async (page: Page, namespace: string) => {
    await openApp(page, lang)
    const orders: Order[] = await recordsOf(page, namespace, "workOrders")
    const clients: Client[] = await recordsOf(page, namespace, "clients")
    const order = orders.find(({ status }) => status === "open")!
    const client = clients.find(({ _id }) => _id === order.client)!
    await page.context().setGeolocation({ latitude: client.lat, longitude: client.lng })
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    await openWorkOrders(page, lang)
    await button(page, nameOf(order, lang)).first().click()
    await button(page, common.startVisit).click()
    await expect(page.getByRole("radio", { name: workOrders.inprogress, exact: true })).toBeChecked()
    return { orders, order, client }
  }

  test(`an overdue order is found in the calendar, and what is done to it without the back office arrives once (${lang})`, async ({
    page,
  }) => {
    const namespace = `orders-offline-${lang}-${Date.now()}`
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    const orders: Order[] = await recordsOf(page, namespace, "workOrders")
    const overdue = orders.find(({ status, due_date }) => status !== "done" && due_date < Date.now())!
    const day = new Date(overdue.due_date).toLocaleDateString("en-CA", { timeZone: "Asia/Amman" })

    await openWorkOrders(page, lang)
    await button(page, appDrawer.calendar).last().click()
    await chooseDay(page, day)
    await button(page, nameOf(overdue, lang)).last().click()
    await expect(page.getByText(workOrders.overDue).last()).toBeVisible()

    const restore = await cutBackOffice(page)
    // A wrong choice can be corrected while the old status still shows as chosen.
    for (const [index, status] of (["cancelled", overdue.status, "done"] as "done"[]).entries()) {
      await page.getByRole("radio", { name: workOrders[status], exact: true }).click()
      await expect
        .poll(() => page.evaluate("stores.synchronizationStore.countOfUnsyncedRequests"))
        .toBe(index + 1)
    }
    await expectToast(page, workOrders.statusSaved)
    await page.getByRole("tab", { name: workOrders.comments }).click()
    await button(page, photoScreen.takePhoto).click()
    await takePhoto(page, lang)
    await page.getByRole("dialog").getByRole("button", { name: common.confirm }).click()
    await expect(page.getByText(common.waitingToBeSent).last()).toBeVisible()

    // The queue outlasts the end of the application.
    await restore()
    await openApp(page, lang)
    await expect
      .poll(async () => (await received(page, namespace, "POST /sales/comments-thread")).length)
      .toBe(1)
    const [comment] = await received<{ media: string[] }>(page, namespace, "POST /sales/comments-thread")
    expect(comment!.body.media).toEqual([expect.stringMatching(/^[\da-f]{24}$/)])
    await expect
      .poll(() => recordsOf(page, namespace, "workOrders"))
      .toContainEqual(expect.objectContaining({ _id: overdue._id, status: "done" }))
    const changes = await received<Order>(page, namespace, `PUT /sales/workorder/${overdue._id}`)
    expect(changes.map(({ body }) => body.status)).toEqual(["cancelled", overdue.status, "done"])
  })

  test(`a visit begins and ends on a work order, whatever else is looked at (${lang})`, async ({ page }) => {
    const namespace = `orders-visit-${lang}-${Date.now()}`
    const { orders, order, client } = await visitOrder(page, namespace)
    await expect
      .poll(() => received(page, namespace, "POST /sales/visit"))
      .toMatchObject([{ body: { workorder: order._id } }])

    // A notification leads to the order of another client.
    const other = orders.find((another) => another.client !== order.client)!
    await page.evaluate(
      `development.fire("push", { document_type: "workorder", document_id: "${other._id}" })`,
    )
    await expect(button(page, workOrders.linkVisit)).toBeVisible()
    await button(page, common.back).last().click()
    await button(page, appDrawer.home).last().click()
    await expect(page.getByRole("link", { name: client.name }).last()).toBeVisible()

    await openWorkOrders(page, lang)
    await button(page, nameOf(order, lang)).first().click()
    await endVisit(page, lang)
    await expect(button(page, common.startVisit)).toBeVisible()
    await expect(page.getByRole("radio", { name: workOrders.inprogress, exact: true })).toBeChecked()
    await expect(button(page, activitiesTab.endVisit)).toHaveCount(0)
  })

  test(`a form that is filled and an invoice that is made on a work order name it (${lang})`, async ({
    page,
  }) => {
    const { assets, formDetails, invoiceReturnScreen, salesOrderCartScreen, salesOrderScreen } = texts[lang]
    const namespace = `orders-sale-${lang}-${Date.now()}`
    const { order } = await visitOrder(page, namespace)
    const asset = (await recordsOf(page, namespace, "assets")).find(
      ({ _id }: { _id: string }) => _id === order.assets[0],
    )
    const openRow = (label: string) =>
      page
        .getByRole("button", { name: new RegExp(`^${label}`) })
        .last()
        .click()

    await openRow(assets.fillAForm)
    await press(page, "فحص الثلاجة")
    await page.getByRole("textbox", { name: "درجة الحرارة" }).fill("4")
    await press(page, common.submit)
    await page.getByRole("alertdialog").getByRole("button", { name: formDetails.submit, exact: true }).click()

    await openRow(assets.assets)
    await press(page, nameOf(asset, lang))
    await expect(page.getByText(asset.barcode)).toBeVisible()
    await openRow(assets.createAnInvoice)
    // The first step back closes only the menu.
    await page.goBack()
    await openRow(assets.createAnInvoice)
    await press(page, assets.createAnInvoice)
    await press(page, invoiceReturnScreen.Invoice)
    await addProduct(page, lang, 0)
    await inBasket(page, lang).click()
    await press(page, salesOrderScreen.checkout)
    await press(page, common.submit)
    await answer(page, salesOrderCartScreen.sendNow)

    const sent = async (call: string) => (await received(page, namespace, call)).map(({ body }) => body)
    await expect
      .poll(() => sent("POST /sales/activity-form-result"))
      .toEqual([expect.objectContaining({ workorder: order._id })])
    await expect
      .poll(() => sent("POST /sales/fullinvoices"))
      .toEqual([expect.objectContaining({ workorder: order._id, asset: asset._id })])
  })
}

test("a filter lists what the back office finds for it, until it is cleared", async ({ page }) => {
  const { common, filterDrawer, workOrders } = texts.en
  const namespace = `orders-filter-${Date.now()}`
  await signIn(page, { namespace })
  const orders: Order[] = await recordsOf(page, namespace, "workOrders")
  const clients: Client[] = await recordsOf(page, namespace, "clients")
  const isLate = ({ status, due_date }: Order) => status === "inprogress" && due_date < Date.now()
  const client = clients.find(
    ({ _id, name }) =>
      orders.some((order) => isLate(order) && order.client === _id) &&
      // Several clients can have the same name.
      clients.filter((other) => other.name === name).length === 1,
  )!
  await startDay(page)
  await openWorkOrders(page, "en")
  const rows = page
    .getByRole("tabpanel")
    .first()
    .getByRole("button", { name: /^(Open|On Hold|In Progress)$/ })
  const all = await expect
    .poll(() => rows.count())
    .toBeGreaterThan(2)
    .then(() => rows.count())

  const openFilter = () => button(page, workOrders.filters).last().click()
  const choose = async (row: string, role: "checkbox" | "radio", choice: string) => {
    await page.getByRole("button", { name: row }).last().click()
    await page.getByRole("searchbox").last().fill(choice)
    await page.getByRole(role, { name: choice }).click()
    // A tap above the sheet closes it.
    await page.mouse.click(100, 30)
    await expect(page.getByRole(role)).toHaveCount(0)
  }
  await openFilter()
  await choose(workOrders.dueDate, "radio", "Next 7 days")
  await choose(workOrders.dueDate, "radio", "Over due")
  await choose(workOrders.status, "checkbox", workOrders.inprogress)
  await choose(filterDrawer.clients, "checkbox", client.name)
  await button(page, common.apply).click()
  await expect(rows).toContainText([workOrders.inprogress])

  await openFilter()
  await button(page, common.clearFilters).click()
  await expect(rows).toHaveCount(all)
})
