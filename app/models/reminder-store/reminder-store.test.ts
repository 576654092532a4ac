import { database } from "../../database/records"
import { startTestOffice } from "../../services/api/testing"
import { until } from "../../utils/testing"
import { phoneAtClient } from "../visit-store/testing"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const day = 86_400_000
const names = (reminders: readonly { name: string }[]) => reminders.map(({ name }) => name)

test("a pull for one day doesn't hide what changed elsewhere", async () => {
  const { stores, client } = await phoneAtClient("narrowed")
  const { reminderStore } = stores
  await reminderStore.getClientReminders(true)
  await reminderStore.getTodayReminderNumber()
  expect(names(reminderStore.selectedReminders)).toEqual(["Collect the signed contract"])

  const { reminders } = office.world("narrowed").tables
  const [first] = reminders.slice(0, 1)
  await new Promise((resolve) => setTimeout(resolve, 1100))
  const later = { from: Date.now() + 20 * day, to: Date.now() + 30 * day, clients: [client.client_id] }
  reminders.put({ ...first, _id: undefined, name: "Next month", ...later })
  await reminderStore.getClientReminders(false, Date.now())
  await reminderStore.getClientReminders()
  await reminderStore.getReminderForClient(Date.now() + 25 * day)
  expect(names(reminderStore.selectedReminders)).toEqual(["Next month"])

  // The back office accepts a reminder of today while the representative looks at another day.
  await stores.synchronizationStore.onSuccessUnsynced("reminders")
  expect(names(reminderStore.selectedReminders)).toEqual(["Next month"])
})

test("a reminder that was written elsewhere, without some of its texts, shows and can be changed twice", async () => {
  const { stores } = await phoneAtClient("elsewhere")
  const { networkInfoStore, reminderStore } = stores
  const { reminders } = office.world("elsewhere").tables
  const [first] = reminders.slice(0, 1)
  reminders.put({ ...first, sync_id: null, name: null, content: null })
  await reminderStore.getClientReminders(true)
  await reminderStore.getTodayReminderNumber()

  await networkInfoStore.setIsConnected(false)
  for (const name of ["Changed", "Changed again"]) {
    await reminderStore.ViewReminder(reminderStore.selectedReminders[0]!)
    reminderStore.updateReminderName(name)
    reminderStore.updateReminderContent("Ask for it")
    await reminderStore.updateReminder()
    await reminderStore.getClientReminders(true)
    await reminderStore.getTodayReminderNumber()
  }
  expect(names(reminderStore.selectedReminders)).toEqual(["Changed again"])
  await networkInfoStore.setIsConnected(true)
  await until(() => reminders.find(first?._id)?.name === "Changed again")
})

test.each([
  {
    title: "an old photo stays with its address",
    change: {},
    sent: { photo: "old.jpg", cover_photo: [] },
    shown: "old.jpg",
  },
  {
    title: "a deleted photo takes its address along",
    change: { reminderImage: null },
    sent: { photo: undefined, cover_photo: [], isPhotoDeleted: true },
    shown: null,
  },
  {
    title: "a new photo takes the place of the old address",
    change: {
      reminderImage: { _id: "n", uri: "kept:n.jpeg", type: "image", media_type: "image", time: 1 } as const,
    },
    sent: { photo: undefined, cover_photo: [{ _id: "n", done: false }] },
    shown: null,
  },
])("$title", async ({ title, change, sent, shown }) => {
  const { stores } = await phoneAtClient(title)
  const { networkInfoStore, reminderStore } = stores
  await reminderStore.getClientReminders(true)
  await networkInfoStore.setIsConnected(false)
  const [{ _id } = { _id: "" }] = database().list("Reminder")
  database().save("Reminder", { _id, photo: "old.jpg" })
  await reminderStore.getTodayReminderNumber()
  await reminderStore.ViewReminder(reminderStore.selectedReminders[0]!)
  expect(reminderStore.isEditble).toBe(false)

  reminderStore.updateReminderName("Changed")
  if ("reminderImage" in change) reminderStore.updateReminderImage(change.reminderImage ?? null)
  await reminderStore.updateReminder()
  const [request] = database().list("UnSynced", 'type == "reminders"')
  const body = JSON.parse(request?.payload ?? "{}")
  expect({ photo: body.photo, ...body }).toMatchObject({ name: "Changed", isUpdate: true, ...sent })

  // The change hasn't reached the back office yet.
  await reminderStore.getClientReminders(true)
  await reminderStore.getTodayReminderNumber()
  expect(reminderStore.selectedReminders[0]).toMatchObject({ name: "Changed", photo: shown })
})
