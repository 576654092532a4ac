/*
 * Fills in store check templates and compares what the screen shows with what the back office
 * received. The first test saves, drafts and submits sources of a group, the second submits a
 * job's template offline, and the third leaves required sources unanswered. Each has its own
 * namespace, through which it reads the templates, and the first two also the requests that
 * arrived. Requests are polled for, since the screen can move on before they get there.
 */
import { expect, type Page, test } from "@playwright/test"
import { visit } from "../audits/visit"
import { answer, control, type Lang, openApp, received, recordsOf, takePhoto, texts } from "../steps"

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true })

/**
 * Covers only the part of the request body that the first test looks into.
 */
type Sent = {
  entries: { results: { source_id: string; divisions: { fields: Record<string, unknown>[] }[] }[] }[]
}

for (const lang of ["en", "ar"] as Lang[]) {
  const { activityItemCard, common, photoScreen, retailExcution } = texts[lang]
  const nameOf = (record: { name: string; local_name: string }) =>
    lang === "ar" ? record.local_name : record.name

  test(`sources of a group are filled with photos, and what is final arrives (${lang})`, async ({ page }) => {
    const namespace = `templates-${lang}-${Date.now()}`
    await visit(page, lang, namespace)
    const template = (await recordsOf(page, namespace, "storeChecks"))[2]
    // Takes the first and the third source and skips the one between them, so "second" is not the
    // template's second source.
    const [first, , second] = template.sources
    const sourceRow = ({ source_name: name, source_local_name: local_name }: (typeof template.sources)[0]) =>
      page.getByRole("button", { name: nameOf({ name, local_name }) })
    const field = (name: string) => page.getByRole("textbox", { name })

    await button(page, activityItemCard.retailExecution).click()
    await expect(page.getByRole("button", { name: nameOf(template) })).toBeVisible()
    await page.getByRole("button", { name: nameOf(template) }).click()
    await expect(
      page.getByText(nameOf({ name: template.description, local_name: template.local_description })),
    ).toBeVisible()
    await page.getByRole("button", { name: template.groups[0].name }).click()
    await expect(sourceRow(first)).toBeVisible()

    await sourceRow(first).click()
    await expect(field("Price")).toBeVisible()
    await expect(field("Why not?")).toHaveCount(0)
    await page.getByRole("radio", { name: common.no, exact: true }).click()
    // This first save leaves the sheet open with the field for the reason in it. Only the save
    // after the reason and the photos closes it and marks the source as done.
    await button(page, common.save).click()
    await expect(field("Why not?")).toBeVisible()
    await field("Why not?").fill("Sold out")
    for (const _photo of [1, 2]) {
      await button(page, `Photos ${photoScreen.takePhoto}`).click()
      await takePhoto(page, lang)
      await button(page, common.confirm).click()
    }
    const photo = page.getByRole("img", { name: /^Photos \d/ })
    await expect(photo).toHaveCount(2)
    await button(page, common.save).click()
    await expect(page.getByRole("img", { name: common.done })).toHaveCount(1)

    await sourceRow(first).click()
    // Holding the button down for 800 ms makes this a long press, which brings up the question
    // about deleting the photo.
    await photo.first().click({ delay: 800 })
    const question = page.getByRole("alertdialog")
    await expect(question).toBeVisible()
    // Escape closes the question alone, not the sheet below it. Pressed too early, it does nothing yet.
    await expect(async () => {
      await page.keyboard.press("Escape")
      // The short limit lets toPass press Escape again soon instead of waiting out the default
      // time after a press that came too early.
      await expect(question).toHaveCount(0, { timeout: 500 })
    }).toPass()
    // Closing the sheet without saving must not delete the photo.
    await photo.first().click({ delay: 800 })
    await answer(page, common.delete)
    await expect(photo).toHaveCount(1)
    // A tap beside the sheet doesn't close it.
    await page.mouse.click(195, 20)
    await expect(photo).toHaveCount(1)
    // Going back closes the sheet with the deletion unsaved. The request checked at the end must
    // therefore still hold two photos.
    await page.goBack()
    await expect(photo).toHaveCount(0)

    await sourceRow(second).click()
    await button(page, texts[lang].mapViewScreen.view).click()
    // Applying the values shown in this view fills the price with 1.25, without any typing.
    await button(page, common.apply).click()
    await button(page, common.close).last().click()
    await expect(field("Price")).toHaveValue("1.25")
    // Arabic digits and the Arabic decimal separator have to come out as a plain 7.25, whatever
    // the language of the application.
    await field("Price").fill("٧٫٢٥")
    await expect(field("Price")).toHaveValue("7.25")
    await button(page, retailExcution.saveAsDraft).click()
    await expect(page.getByText(retailExcution.draft, { exact: true })).toBeVisible()

    await button(page, common.submit).click()
    await answer(page, retailExcution.submitAnyway)
    // Submitting leads back to the list of groups, and the done mark of the submitted one is gone.
    await expect(page.getByRole("button", { name: template.groups[1].name })).toBeVisible()
    await expect(page.getByRole("img", { name: common.done })).toHaveCount(0)
    const call = "POST /sales/activity-storecheck"
    await expect.poll(() => received(page, namespace, call)).toHaveLength(1)
    const [sent] = await received<Sent>(page, namespace, call)
    const results = sent?.body.entries[0]?.results
    // The other source was only saved as a draft, so its id must not be among those sent.
    expect(results?.map(({ source_id }) => source_id)).toEqual([first.source_id])
    // Both photos must have become ids of 24 hexadecimal digits before the request was sent; image
    // data or a local address in their place wouldn't match. The containing matchers below let
    // further fields pass, but the list of photos itself has to be exactly two long.
    const serverId = expect.stringMatching(/^[0-9a-f]{24}$/)
    expect(results?.[0]?.divisions[0]?.fields).toEqual(
      expect.arrayContaining([
        expect.objectContaining({ name: "Why not?", value: "Sold out" }),
        expect.objectContaining({ name: "Photos", value: [serverId, serverId] }),
      ]),
    )
  })
  test(`a job opens its template, and is done once a group was submitted offline (${lang})`, async ({
    page,
    context,
  }) => {
    const namespace = `template-job-${lang}-${Date.now()}`
    await openApp(page, lang)
    const client = (await recordsOf(page, namespace, "clients"))[1]
    const [job_category] = await recordsOf(page, namespace, "jobCategories")
    // The client gets the job category before the visit begins, so that the phone loads him with
    // it.
    await control(page, namespace, `PUT data/clients/${client._id}`, { job_category: [job_category] })
    await visit(page, lang, namespace, "rep2")
    const template = (await recordsOf(page, namespace, "storeChecks"))[0]
    // After this, the templates of the client are on the phone.
    await expect.poll(() => received(page, namespace, "GET /sales/storecheck-template")).toHaveLength(2)
    await page.getByRole("tab", { name: texts[lang].clientScreen.jobs }).click()
    await page.getByRole("button", { name: job_category.en_name }).click()
    await page.getByRole("button", { name: template.name }).click()
    await page.getByRole("button", { name: template.groups[0].name }).click()
    // The network goes before the first answer, so the done mark below has to appear from what the
    // phone knows by itself.
    await context.setOffline(true)
    await page.getByRole("radio", { name: common.yes, exact: true }).first().click()
    await button(page, common.submit).click()
    await answer(page, common.yes)
    await expect(page.getByRole("img", { name: common.done })).toHaveCount(1)
    await context.setOffline(false)
    const call = "POST /sales/activity-storecheck"
    // Once the network is back, the submission has to arrive by itself, a single time and marked
    // as a job.
    await expect
      .poll(() => received(page, namespace, call))
      .toMatchObject([{ times: 1, body: { job: true } }])
  })
}

test("a template that wants to know of each source says so, also while a search hides what is missing", async ({
  page,
}) => {
  const { activityItemCard, common, retailExcution } = texts.en
  const namespace = `each-source-${Date.now()}`
  await visit(page, "en", namespace)
  const template = (await recordsOf(page, namespace, "storeChecks"))[3]
  await button(page, activityItemCard.retailExecution).click()
  await page.getByRole("button", { name: template.name }).click()
  await page.getByRole("radio", { name: common.yes, exact: true }).first().click()
  await page.getByRole("searchbox").fill(template.sources[0].source_name)
  // One source is left in sight. The others are hidden by the search but still belong to the
  // template, so the submission has to be stopped on their account.
  await expect(page.getByRole("radiogroup")).toHaveCount(1)
  await button(page, common.submit).click()
  await answer(page, common.yes)
  await expect(page.getByText(retailExcution.requiredSources)).toBeVisible()
})
