import { database } from "../../database/records"
import { signedInPhone, startTestOffice } from "../../services/api/testing"
import { Environment } from "../environment"
import { createRootStore } from "../root-store/root-store"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const phone = async (namespace: string) => {
  const { api, userId } = await signedInPhone(namespace)
  const world = office.world(namespace)
  const start = () => createRootStore(new Environment(api))
  const change = (values: object) => world.tables.reps.put({ _id: userId, ...values })
  return { world, userId, start, change }
}

test("screens can read every right before anybody is known", async () => {
  const { start } = await phone("nobody")
  const { representativeStore } = start()
  await representativeStore.getAndUpdateCurrentRepData()
  const { permissions, settings, modules, customFields } = representativeStore.repData
  const { _id, ...flags } = permissions
  expect(Object.values(flags).filter((flag) => typeof flag === "boolean")).toHaveLength(39)
  expect(flags).toMatchObject({ repCanCreateInvoice: true, repCanEditProductPrice: false })
  expect([settings.location_permission, modules, customFields]).toEqual(["always_allow", [], {}])
})

test("the representative is the one whom the back office knows, and stays so without network", async () => {
  const { world, userId, start, change } = await phone("rep")
  const { permissions } = change({ live_location: true })
  change({
    permissions: {
      ...(permissions as object),
      _id: "other",
      rep_can_create_invoice_out_of_visit: true,
      rep_can_create_invoice: false,
      rep_can_read_stock: undefined,
    },
    customFields: { shirt: "L" },
    assigned_main_warehouse: null,
  })
  await start().representativeStore.getCurrentData()
  expect(database().get("User", "LOCALE_USER")).toMatchObject({
    user_id: userId,
    user_permissions: { _id: "USER_PERMISSIONS_ID", rep_can_create_invoice: false },
  })

  world.fail({ call: "GET /sales/rep/*", times: 0, status: 500 })
  const stores = start()
  await stores.representativeStore.getCurrentData()
  expect(stores.representativeStore.repData).toMatchObject({
    id: userId,
    permissions: {
      repCanCreateInvoicesOutOfVisit: true,
      repCanCreateInvoice: false,
      repCanReadStock: false,
    },
    customFields: { shirt: "L" },
    assignedMainWarehouse: "",
  })
  expect(stores.settingsStore.isLocationMonitoringEnabled).toBe(true)
})

const photo = "data:image/jpeg;base64,/9j/"

test.each([
  { title: "a new photo shows", call: undefined, shown: photo },
  { title: "a refused photo keeps the old one", call: "PUT /sales/rep/*", shown: "old.jpg" },
])("$title", async ({ call, shown }) => {
  const { world, start } = await phone(`photo-${call}`)
  if (call) world.fail({ call, status: 400 })
  const { representativeStore } = start()
  representativeStore.updateCapturedImage("old.jpg")
  await representativeStore.uploadProfilePicture(photo)
  expect(representativeStore.repData.profile_pic).toBe(shown)
})

test("a photo that can't be uploaded is a failure", async () => {
  const { world, start } = await phone("upload")
  world.fail({ call: "POST /media/*", status: 500 })
  await expect(start().representativeStore.uploadProfilePicture(photo)).rejects.toThrow()
  expect(world.calls("PUT /sales/rep/*")).toHaveLength(0)
})

test("the fields of representatives are those of the module that are in use", async () => {
  const { start } = await phone("fields")
  const field = { _id: "1", name: "Shirt", module: "rep", key: "shirt", type: "text", local_name: "قميص" }
  database().saveAll("CustomField", [
    field,
    { ...field, _id: "2", disabled: true },
    { ...field, _id: "3", module: "asset" },
  ])
  const { representativeStore } = start()
  await representativeStore.getCustomFields("rep")
  expect(representativeStore.customFields).toEqual([{ ...field, disabled: false }])
  expect(representativeStore.status).toBe("done")
})
