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
