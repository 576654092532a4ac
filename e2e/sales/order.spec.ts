import { expect, test } from "@playwright/test"
import {
  answer,
  control,
  expectToast,
  type Lang,
  received,
  recordsOf,
  signIn,
  takePhoto,
  texts,
} from "../steps"
import { addProduct, inBasket, leaveInVan, permit, press, startVisit, visitClient } from "./steps"

type Order = { comment: string; delivery_date: string; media: string[]; items: { qty: number }[] }

for (const lang of ["en", "ar"] as Lang[]) {
  const { activityItemCard, common, salesOrderCartScreen, salesOrderScreen, workRequests } = texts[lang]

  test(`an order survives the end of the application, and goes with all that was said of it (${lang})`, async ({
    page,
  }) => {
    const { namespace, client } = await visitClient(page, "order", lang)
    await signIn(page, { namespace, lang })
    await startVisit(page, client, lang)
    const openBasket = async () => {
      await page.getByRole("button", { name: activityItemCard.salesOrder }).first().click()
      await inBasket(page, lang).click()
    }
    const comment = page.getByRole("textbox", { name: salesOrderCartScreen.addComment })

    await page.getByRole("button", { name: activityItemCard.salesOrder }).first().click()
    await addProduct(page, lang, 0, { unit: "Box", quantity: 3 })
    await addProduct(page, lang, 1, { quantity: 2 })
    await inBasket(page, lang).click()
    await comment.fill("Before noon")
    await press(page, common.back)
    await expect(inBasket(page, lang)).toBeVisible()
    await expect.poll(() => page.evaluate("stores.salesStore.invoice.comment")).toBe("Before noon")
    await page.reload()

    await page.getByRole("link", { name: client.name }).last().click()
    await openBasket()
    await expect(comment).toHaveValue("Before noon")
    // The order is placed right after typing.
    await page.getByRole("textbox").first().fill("5")
    await press(page, salesOrderCartScreen.SelectDate)
    await press(page, common.confirm)
    await press(page, workRequests.takePicture)
    await press(page, workRequests.takeAPicture)
    await takePhoto(page, lang)
    await press(page, common.confirm)
    await comment.fill("After noon")
    await press(page, salesOrderScreen.placeOrder)
    await expectToast(page, salesOrderCartScreen.orderSent)
    await expect(inBasket(page, lang)).toContainText("0.000")

    const orders = () => received<Order>(page, namespace, "POST /sales/proforma")
    await expect.poll(orders).toMatchObject([
      {
        times: 1,
        body: { comment: "After noon", media: [expect.any(String)], items: [{ qty: 5 }, { qty: 2 }] },
      },
    ])
    expect((await orders())[0]?.body.delivery_date).toMatch(/^\d{4}-\d\d-\d\d$/)
  })
}

test("who calculates on request learns why a basket is refused, mends it, and takes what is free", async ({
  page,
}) => {
  const { activityItemCard, common, invoiceReturnScreen, salesOrderCartScreen, salesOrderScreen } = texts.en
  const { namespace, client } = await visitClient(page, "deferred", "en")
  const [{ _id }] = await recordsOf(page, namespace, "settings")
  await control(page, namespace, `PUT data/settings/${_id}`, { promotions: { promotions_enabled: true } })
  await permit(page, namespace, { rep_can_skip_cart_calculation_until_checkout: true })
  await signIn(page, { namespace })
  await startVisit(page, client, "en")
  await page.getByRole("button", { name: activityItemCard.invoiveAndReturn }).first().click()
  await press(page, invoiceReturnScreen.Invoice)
  await addProduct(page, "en", 0, { quantity: 12 })
  await inBasket(page, "en").click()

  const quantity = page.getByRole("textbox").first()
  await leaveInVan(page, namespace, 13)
  await quantity.fill("20")
  await press(page, salesOrderScreen.calculate)
  await press(page, salesOrderScreen.viewErrors)
  await expect(page.getByText("Only 13 of Labneh are left in the van")).toBeVisible()
  await page.keyboard.press("Escape")

  await quantity.fill("12")
  await quantity.blur()
  await press(page, salesOrderScreen.calculate)
  await page.getByRole("link", { name: invoiceReturnScreen.promoAvailable }).click()
  await page.getByRole("link", { name: "A free labneh for each dozen" }).click()
  await press(page, "+")
  await press(page, "SAVE")
  await expect(page.getByRole("textbox", { name: texts.en.SalesTransferScreen.quantity })).toHaveCount(2)
  await press(page, salesOrderScreen.checkout)
  await press(page, common.submit)
  await answer(page, salesOrderCartScreen.sendNow)
  await expect(page.getByText(invoiceReturnScreen.invoiceSuccess)).toBeVisible()
  await expect
    .poll(() => received(page, namespace, "POST /sales/fullinvoices"))
    .toMatchObject([{ times: 1, body: { items: [{ qty: 1, line_total: 0 }, { qty: 12 }] } }])
})
