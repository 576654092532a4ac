import Toast from "react-native-toast-message"
import { database } from "../../database/records"
import { translate } from "../../i18n"
import { startTestOffice } from "../../services/api/testing"
import { phoneAtClient } from "../visit-store/testing"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const tag = { _id: "shelf", tag: "Shelf", type: "photo", disabled: false, is_selected: false }
const missing = "clientScreen.refreshFormJob" as const

test.each([
  { title: "a note", job: { type: 2 }, opens: "noteScreen" },
  {
    title: "a photo, with its tag",
    job: { type: 1, tag: tag._id },
    opens: "photoScreen",
    shows: { tagObject: tag },
  },
  {
    title: "a form",
    job: { type: 3, form_id: "known" },
    opens: "formDetailsScreen",
    shows: { form_id: "known" },
  },
  { title: "a form that can't be had", job: { type: 3, form_id: "unknown" }, says: missing },
  { title: "a job that is done", job: { type: 2, done: true } },
  { title: "a job of an unknown kind", job: { type: 6 } },
])("a press on $title", async ({ title, job, opens, shows, says }) => {
  const { stores } = await phoneAtClient(title)
  const db = database()
  db.save("Tag", tag)
  db.save("Form", { _id: "known", name: "Satisfaction", createdAt: "", updatedAt: "" })
  const saved = { _id: "job", description: "", is_required: false, done: false, ...job }
  db.save("SavedJob", saved)
  const toast = jest.spyOn(Toast, "show").mockImplementation()
  const navigate = jest.fn()

  await stores.jobStore.openJob({ _id: "category", name: "", jobs: [] }, saved as never, navigate)
  expect(navigate.mock.calls).toEqual(
    opens
      ? [
          [
            opens,
            expect.objectContaining({ job: true, job_id: "job", job_category_id: "category", ...shows }),
          ],
        ]
      : [],
  )
  expect(!!db.get("SavedJob", "job")?.start_time).toBe(!!opens)
  expect(toast.mock.lastCall?.[0].text1).toBe(says && translate(says))
  toast.mockRestore()
})

test("a form that had to be fetched doesn't take the place of the one that was opened meanwhile", async () => {
  const { stores } = await phoneAtClient("late form")
  const { formStore, jobStore } = stores
  database().save("Form", { _id: "known", name: "Satisfaction", createdAt: "", updatedAt: "" })
  office.world("late form").fail({ call: "GET /sales/form", delayMs: 100 })
  const opened: unknown[] = []
  const press = (form_id: string) =>
    jobStore.openJob(
      { _id: "category", name: "", jobs: [] },
      { _id: form_id, type: 3, form_id } as never,
      (_route, params) => opened.push(Object(params).form_id),
    )
  const [late] = office.world("late form").tables.forms.slice(0, 1)
  database().deleteAll("Form", "_id == $0", `${late?._id}`)
  const fetching = press(`${late?._id}`)
  await press("known")
  await fetching
  expect([opened, formStore.selectedFormData.formId]).toEqual([["known"], "known"])
})

test("a hasty press on another job doesn't make it the one whose list has opened", async () => {
  const { stores } = await phoneAtClient("two displays")
  const { jobStore, mslDisplayStore } = stores
  database().save("SavedAvailabilityMsl", { _id: "drinks", name: "Drinks", category_id: "" })
  const opened: string[] = []
  const press = (_id: string, type: number) => {
    const job = { _id, description: "", is_required: false, done: false, type, msl_id: "drinks" }
    database().save("SavedJob", job)
    return jobStore.openJob(
      { _id: "category", name: "", jobs: [] },
      job as never,
      (route) => opened.push(route),
      () => opened.length === 0,
    )
  }
  await press("secondary", 8)
  await press("checkout", 9)
  expect([opened, mslDisplayStore.jobData.job_id]).toEqual([["secondaryDisplayScreen"], "secondary"])
})
