/*
 * Sells to clients with and without network, and compares the screen with the invoices that reach
 * the back office. Limits, terms and stock are set there through control and the helpers, mostly
 * before sign-in, so that the phone loads them. Where a change comes later, the test is about the
 * phone holding older knowledge than the back office. Invoices made on the phone are told from the
 * existing ones by their sync_id.
 */
import { expect, type Page, test } from "@playwright/test"
import {
  answer,
  chooseClient,
  control,
  cutBackOffice,
  drawAcross,
  expectToast,
  type Lang,
  openApp,
  openSearch,
  recordsOf,
  signIn,
  startDay,
  texts,
} from "../steps"
import { addProduct, inBasket, leaveInVan, press, startVisit, visitClient } from "./steps"

/**
 * Only the fields that these tests read. The optional ones are missing on some records, and the
 * presence of sync_id is what the filters below go by.
 */
type Invoice = {
  serial_number: { formatted: string; count: number }
  client_name: string
  sync_id?: string
  signatureResult?: { type: string }
}

for (const lang of ["en", "ar"] as Lang[]) {
  const { activityItemCard, clientDetails, common, invoiceReturnScreen, salesOrderScreen } = texts[lang]
  const { salesInvoiceVariantsScreen, salesOrderCartScreen, SalesScreen, signature } = texts[lang]

  /** From the checkout through the catalogue and the basket, and back to the checkout. */
  const sell = async (page: Page, left: number) => {
    await press(page, invoiceReturnScreen.Invoice)
    await addProduct(page, lang, 0, { unit: "Box" })
    await inBasket(page, lang).click()
    // The number stands beside its label, so the check is made on the parent element. The tests
    // expect 1 after the first box and 0 after the second, so the phone has to subtract its own
    // unsent invoice.
    await expect(page.getByText(salesInvoiceVariantsScreen.availableStock).locator("..")).toContainText(
      `${left}`,
    )
    await press(page, salesOrderScreen.checkout)
  }
  const submit = async (page: Page) => {
    await press(page, common.submit)
    await answer(page, salesOrderCartScreen.sendNow)
    // An invoice count of zero shows that the basket was emptied and the checkout is ready for the
    // next sale.
    await expect(page.getByRole("heading", { name: `${invoiceReturnScreen.Invoice} (0)` })).toBeVisible()
  }

  test(`invoices without network have a number each, and arrive once (${lang})`, async ({
    page,
    context,
  }) => {
    const { namespace, client } = await visitClient(page, "invoice", lang)
    await signIn(page, { namespace, lang })
    await startVisit(page, client, lang)
    await page.getByRole("button", { name: activityItemCard.invoiveAndReturn }).first().click()
    // Waits until the balance has been loaded, before the network is taken away.
    await expect(page.getByRole("link", { name: clientDetails.clientBalance })).toContainText("JOD")

    await context.setOffline(true)
    await sell(page, 1)
    await press(page, signature.sign)
    await drawAcross(page, signature.sign)
    await press(page, common.save)
    await expect(page.getByRole("img", { name: invoiceReturnScreen.signature })).toBeVisible()
    await submit(page)
    await expectToast(page, invoiceReturnScreen.invoiceSaved)

    // The phone pulls the last number and the stock from a back office that doesn't have this invoice yet.
    const known: Invoice[] = await recordsOf(page, namespace, "invoices")
    // The first invoice isn't in this list yet, so last is the number before it. With 40 as the
    // highest count, the two sales must become 41 and 42. The list must not be empty, as Math.max
    // would then give -Infinity.
    const last = Math.max(...known.map(({ serial_number }) => serial_number.count))
    // Set while the phone is still offline; otherwise the first invoice could get through as soon
    // as the network returns. It stays in force until the faults are deleted below.
    await control(page, namespace, "POST faults", { call: "POST /sales/fullinvoices", status: 500, times: 0 })
    await context.setOffline(false)
    await press(page, invoiceReturnScreen.sync)
    await expect(page.getByText(SalesScreen.salesSync)).toHaveCount(0)
    await sell(page, 0)
    await submit(page)

    await control(page, namespace, "DELETE faults")
    // To the phone, an upload whose answer is lost looks like a failed one, so it may send the
    // same invoice again. The list below must still show it once.
    await control(page, namespace, "POST faults", { call: "POST /sales/fullinvoices", lose: "answer" })
    // Cutting and restoring the network gives the phone a new connection on which to send what is
    // waiting.
    await context.setOffline(true)
    await context.setOffline(false)
    // Reduces each of the phone's invoices to its distance from the last known number and the type
    // of its signature. A number given twice or an invoice stored twice would show up as a
    // repeated distance or an extra entry.
    const made = async () =>
      (await recordsOf(page, namespace, "invoices"))
        .filter(({ sync_id }: Invoice) => sync_id)
        .map(({ serial_number, signatureResult }: Invoice) => [
          serial_number.count - last,
          signatureResult?.type,
        ])
        .sort()
    // Only the first invoice was signed on the screen, and its signature is expected as an id. The
    // second was submitted without that step and is expected with the other type.
    await expect.poll(made).toEqual([
      [1, "id"],
      [2, "base64"],
    ])
  })
}

test("a day without network: whoever has credit, and whoever pays at once, is sold to from a cold start", async ({
  page,
}) => {
  const { activityItemCard, common, invoiceReturnScreen, salesOrderCartScreen, salesOrderScreen } = texts.en
  // Triples the time limit, as the page is reloaded for each of the five sales.
  test.slow()
  const namespace = `offline-day-${Date.now()}`
  await openApp(page)
  const clients = await recordsOf(page, namespace, "clients")
  const limited = { payment_type: "credit", financials: { credit_limit: 20_000 } }
  // The position in this list decides which client gets the terms and what he is called. The plain
  // limited one has to stay last, because the sale after the loop goes to Shop 3.
  const kinds = [
    { payment_type: "cash" },
    { payment_type: "credit", financials: null },
    { ...limited, enable_invoice_balance_limit: true, enable_payment_terms_grace_period_days: true },
    limited,
  ]
  for (const [place, kind] of kinds.entries())
    await control(page, namespace, `PUT data/clients/${clients[place]._id}`, {
      ...kind,
      name: `Shop ${place}`,
    })
  // Signing in comes after the changes above, so the phone loads the new names and terms while it
  // still can.
  await signIn(page, { namespace })
  await startDay(page)
  // Returns the function that ends the cut. From here on, the clients and products have to come
  // from what the phone has kept.
  const regainBackOffice = await cutBackOffice(page)

  const sellTo = async (name: string, quantity: number) => {
    // A reload drops everything held in memory, so each sale starts from stored data alone.
    await page.reload()
    await openSearch(page)
    await chooseClient(page, name)
    await page.getByRole("button", { name: activityItemCard.invoiveAndReturn }).first().click()
    await press(page, invoiceReturnScreen.Invoice)
    await addProduct(page, "en", 0, { quantity })
  }
  for (const place of kinds.keys()) {
    await sellTo(`Shop ${place}`, 2)
    await inBasket(page, "en").click()
    await press(page, salesOrderScreen.checkout)
    await press(page, common.submit)
    await answer(page, salesOrderCartScreen.sendNow)
    await expectToast(page, invoiceReturnScreen.invoiceSaved)
  }
  // The phone counts its own unsent invoices against the client's limit.
  await sellTo("Shop 3", 14)
  // Without the back office, the refusal has a text of its own, not the one that the tests with
  // network look for. This sale stops before the checkout, so it adds no fifth invoice to those
  // expected below.
  await expect(page.getByRole("alert").getByText(invoiceReturnScreen.limitConnection)).toBeVisible()

  await regainBackOffice()
  const made = async () =>
    (await recordsOf(page, namespace, "invoices"))
      .filter(({ sync_id }: Invoice) => sync_id)
      .map(({ client_name }: Invoice) => client_name)
      .sort()
  // One invoice for each client, and none twice. Names are sorted as text, which agrees with the
  // order of the list only up to ten kinds: "Shop 10" would come before "Shop 2".
  await expect.poll(made).toEqual(kinds.map((_, place) => `Shop ${place}`))
})

test("who has used up his credit pays some of it before he gets more", async ({ page }) => {
  const { activityItemCard, clientBalanceScreen, clientCashPaymentScreen, clientDetails, common } = texts.en
  const { invoiceReturnScreen, salesOrderCartScreen, salesOrderScreen } = texts.en
  const { namespace, client } = await visitClient(page, "credit", "en")
  // Adds up one numeric field over the client's own records, and gives 0 if he has none.
  const sumOf = async (table: string, amount: string) =>
    (await recordsOf(page, namespace, table))
      .filter(({ client_id }: { client_id: string }) => client_id === client._id)
      .reduce((sum: number, record: Record<string, number>) => sum + record[amount]!, 0)
  // With invoices of 8000 and payments of 2000 he owes 6000, so the limit below becomes 7000.
  // Amounts are in thousandths of a dinar: the 1000 left over can't cover two pieces at JOD 1.450.
  const owed = (await sumOf("invoices", "total")) - (await sumOf("payments", "amount"))
  await control(page, namespace, `PUT data/clients/${client._id}`, {
    financials: { credit_limit: owed + 1000 },
  })
  await signIn(page, { namespace })
  await startVisit(page, client, "en")
  await page.getByRole("button", { name: activityItemCard.invoiveAndReturn }).first().click()
  await press(page, invoiceReturnScreen.Invoice)
  await addProduct(page, "en", 0, { quantity: 2 })
  // A locator is looked up anew at each use, so this one serves both for the warning after the add
  // and for the one after the submission.
  const blocked = page.getByRole("alert").filter({ hasText: invoiceReturnScreen.invoiceLimit })
  await blocked.getByRole("button", { name: invoiceReturnScreen.dismiss }).click()
  await inBasket(page, "en").click()
  await press(page, salesOrderScreen.checkout)
  await press(page, common.submit)
  await blocked.getByRole("button", { name: invoiceReturnScreen.payNow }).click()

  await press(page, clientBalanceScreen.Payment)
  await page.getByRole("menuitem", { name: clientBalanceScreen.cash }).click()
  // Ten dinars are 10000 in the back office's unit. The room under the limit grows from 1000 to
  // 11000, enough for the 2900 of this basket.
  await page.getByRole("textbox", { name: clientCashPaymentScreen.enterAmount }).fill("10")
  await press(page, common.submit)
  await expect(page.getByText(clientBalanceScreen.customerBalanceDetails)).toBeVisible()
  await press(page, common.back)
  // The basket has survived the detour to the payment, so the submission that was refused can
  // simply be repeated.
  await press(page, common.submit)
  await answer(page, salesOrderCartScreen.sendNow)
  await expect(page.getByText(invoiceReturnScreen.invoiceSuccess)).toBeVisible()
  await page.getByRole("link", { name: clientDetails.clientBalance }).click()
  // Two pieces at 1.450 make 2.900, so this link is the new invoice in the client's balance.
  await expect(page.getByRole("link", { name: "JOD 2.900" })).toBeVisible()
})

test("a basket that was refused is mended without network, and can be sold once that is back", async ({
  page,
  context,
}) => {
  const { activityItemCard, invoiceReturnScreen, salesOrderScreen } = texts.en
  const { namespace, client } = await visitClient(page, "mended", "en")
  const [{ _id }] = await recordsOf(page, namespace, "settings")
  // Promotions are switched on before sign-in, so the phone starts with these settings.
  await control(page, namespace, `PUT data/settings/${_id}`, { promotions: { promotions_enabled: true } })
  await signIn(page, { namespace })
  await startVisit(page, client, "en")
  await page.getByRole("button", { name: activityItemCard.invoiveAndReturn }).first().click()
  await press(page, invoiceReturnScreen.Invoice)
  await addProduct(page, "en", 0)
  await inBasket(page, "en").click()
  const quantity = page.getByRole("textbox").first()
  // The stock changes in the back office after the product went into the basket. A quantity of 20
  // is then more than the 13 left, and the basket is refused.
  await leaveInVan(page, namespace, 13)
  await quantity.fill("20")
  await quantity.blur()
  const errors = page.getByRole("button", { name: salesOrderScreen.viewErrors })
  await expect(errors).toBeVisible()

  await context.setOffline(true)
  // The application learns of the cut in its own time. Changing the quantity before that could
  // still be treated as a change made online.
  await expect.poll(() => page.evaluate("stores.networkInfoStore.isConnected")).toBe(false)
  await quantity.fill("12")
  await quantity.blur()
  // Confirms that the new quantity has reached the store, so the errors checked next belong to the
  // mended basket and not to the old one.
  await expect.poll(() => page.evaluate("stores.salesStore.invoice.items[0].qty")).toBe(12)
  // Twelve would fit into the 13 left, but the refusal stands as long as there is no network.
  await expect(errors).toBeVisible()
  await context.setOffline(false)
  // Nothing is typed after the network returns: the checkout has to come back by itself.
  await expect(page.getByRole("button", { name: salesOrderScreen.checkout, exact: true })).toBeVisible()
})
