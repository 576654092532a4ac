import { expect, test } from "@playwright/test"
import {
  answer,
  beginVisitOf,
  control,
  cutBackOffice,
  drawAcross,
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

type Result = {
  serial_number: { formatted: string }
  job: boolean
  results: Record<string, { value: unknown }>
}

for (const lang of ["en", "ar"] as Lang[]) {
  const { bluetooth, clientScreen, common, formDetails } = texts[lang]
  const { formHistoryScreen, formsScreen, photoScreen, signature } = texts[lang]

  test(`a form of a visit's job is filled without a network, left, submitted, and read later (${lang})`, async ({
    page,
  }) => {
    const namespace = `forms-${lang}-${Date.now()}`
    const press = (name: string) => page.getByRole("button", { name, exact: true }).last().click()
    await openApp(page, lang)
    // Gives the job's form every kind of question, all of them required.
    const [asked, , everything] = await recordsOf(page, namespace, "forms")
    await control(page, namespace, `PUT data/forms/${asked._id}`, {
      fields: everything.fields.map((field: object) => ({ ...field, required: true })),
    })
    const [client] = await recordsOf(page, namespace, "clients")
    await page.context().setGeolocation({ latitude: client.lat, longitude: client.lng })
    await signIn(page, { namespace, lang })
    await startDay(page, lang)
    await beginVisitOf(page, client.name, lang)
    await page.getByRole("tab", { name: clientScreen.jobs }).click()
    await page.getByRole("button", { name: "Store visit" }).click()
    const reconnect = await cutBackOffice(page)
    const job = page.getByRole("button", { name: "Customer satisfaction" })

    await job.click()
    const text = page.getByRole("textbox", { name: "A text", exact: true })
    await text.fill("ثلاجتان")
    await press(common.submit)
    await expectToast(page, formsScreen.pleaseFillAllFields)
    await page.getByRole("textbox", { name: "A number" }).fill("12")
    await page.getByText(common.select, { exact: true }).click()
    await press("Two")
    await press(`${common.edit} Several of a list`)
    await page.getByRole("checkbox", { name: "Red" }).click()
    await page.getByRole("checkbox", { name: "Blue" }).click()
    await press(common.done)
    await press(common.back)

    await job.click()
    await expect(text).toHaveValue("ثلاجتان")
    await press(`${common.edit} Several of a list`)
    await page.getByRole("checkbox", { name: "Blue" }).click()
    await press(common.cancel)
    await press("A date")
    await press(common.confirm)
    await page.getByRole("tab", { name: common.YES }).click()
    await press(photoScreen.takePhoto)
    await takePhoto(page, lang)
    await press(common.confirm)
    await press(signature.sign)
    await drawAcross(page, signature.sign)
    await press(common.save)
    await page.getByRole("textbox", { name: "The barcode of a product" }).fill("1")
    await page.getByRole("textbox", { name: "Any barcode" }).fill("2")
    await press(common.submit)
    await answer(page, formDetails.submitAndPrint)
    await expect(page.getByRole("button", { name: bluetooth.print })).toBeVisible()
    await press(common.back)
    await expect(page.getByRole("img", { name: common.done })).toBeVisible()

    await reconnect()
    const sent = () => received<Result>(page, namespace, "POST /sales/activity-form-result")
    await expect.poll(async () => (await sent()).length).toBe(1)
    const { body } = (await sent())[0]!
    expect(body).toMatchObject({
      job: true,
      serial_number: { formatted: expect.stringMatching(/^FRM-.+-1$/) },
    })
    expect(Object.values(body.results).map(({ value }) => value)).toEqual([
      "ثلاجتان",
      "12",
      "Two",
      "Red",
      expect.stringMatching(/^\d{4}-\d\d-\d\dT/),
      true,
      expect.stringMatching(/^http/),
      expect.stringMatching(/^http/),
      "1",
      "2",
    ])

    await page.getByRole("tab", { name: clientScreen.activities }).click()
    await press(formHistoryScreen.title)
    await page.getByRole("link", { name: asked.name }).click()
    const result = page.getByRole("link", { name: body.serial_number.formatted })
    await expect(result).toBeVisible()
    await result.click()
    await expect(page.getByRole("button", { name: bluetooth.print })).toBeVisible()
  })
}
