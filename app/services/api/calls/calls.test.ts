import type { Api } from ".."
import { requestLine, signedInPhone, startTestOffice } from "../testing"

let office: Awaited<ReturnType<typeof startTestOffice>>
let phone: Awaited<ReturnType<typeof signedInPhone>>
beforeAll(async () => {
  office = await startTestOffice()
  phone = await signedInPhone("calls")
})
afterAll(() => office.close())

const write = { sync_id: "s1", time: 1_700_000_000_000 }
/** A write that the queue would keep also carries the journey route. */
const kept = { body: { ...write, route: null } }
const event = { ...kept, headers: { "time-zone": expect.any(String) } }
const day = { geoPoint: { type: "Point", coordinates: [31.9, 35.9] } }
const image = "data:image/png;base64,AAAA"
const upload = {
  headers: { "x-name-space": "calls", "x-api-version": "3.4", accept: "application/json" },
  body: { image },
}

// ME stands for the id of the signed-in representative.
test.each<[request: string, send: (api: Api) => Promise<unknown>, more?: object]>([
  ["GET /sales/rep/ME?withProductLines=true&populatedKeys[]=cover_photo", (api) => api.getCurrentUserData()],
  ["GET /sales/rep?disabled=false&page=1&per_page=10", (api) => api.getReps()],
  [
    "PUT /sales/rep/ME",
    (api) => api.putOneSignalInfo("push", "id"),
    { body: { notification_id: "id", pushToken: "push" } },
  ],
  ["PUT /sales/rep/ME", (api) => api.updateprofilePicture("x.png"), { body: { profile_pic: "x.png" } }],
  [
    "PUT /sales/admin-safe-crud/a1",
    (api) => api.updateAdminOneSignalInfo("a1", "id").catch(String),
    { body: { notification_id: "id" } },
  ],
  ["GET /main/users", (api) => api.getUsers()],
  ["GET /main/users/u1", (api) => api.getUser("u1")],
  ["GET /main/api/health-check", (api) => api.checkInternet()],

  ["GET /sso/settings", (api) => api.getSettings()],
  ["POST /sso/release-control", (api) => api.versionStatus({ id: "r" }), { body: { id: "r" } }],
  ["GET /sso/get-servertime", (api) => api.getServerTime()],
  [
    "POST /sales/client?validateOnly=true",
    (api) => api.validateOnly("client", { name: "Shop" }),
    { body: { name: "Shop" } },
  ],

  ["GET /sales/feedback-options?disabled=false&page=1&per_page=40", (api) => api.getVisitFeedback()],
  ["GET /sales/visit?user=ME&client=c1&latest=true", (api) => api.getClientLastVisitDate("c1")],
  ["GET /sales/visit?last=true", (api) => api.getCurrentVisit()],
  ["POST /sales/visit", (api) => api.startVisit(write), kept],
  ["PUT /sales/visit/v1", (api) => api.endVisit({ ...write, visit_id: "v1" }), kept],
  ["POST /sales/activity-note", (api) => api.postNewNote(write), kept],
  ["POST /sales/activity-photo", (api) => api.submitPhoto(write), kept],
  ["POST /sales/activity-task", (api) => api.submitBeforeAfter(write), kept],
  ["POST /sales/activity-audit", (api) => api.submitAudit(write), kept],
  ["POST /sales/events-log", (api) => api.postGeofenceAction(write), event],
  ["POST /sales/events-log", (api) => api.postEvents(write), event],
  [
    "POST /sales/events-log",
    (api) => api.postLiveTrackingState("PERMISSION_ON", 5),
    { ...event, body: { type: "PERMISSION_ON", time: 5, sync_id: expect.any(String) } },
  ],
  ["POST /sales/day", (api) => api.startTimeWorking(day), { body: day }],
  ["PUT /sales/day", (api) => api.endTimeWorking(day), { body: day }],
  ["GET /sales/day?day=today", (api) => api.getStartEndOFDay()],
  ["GET /sales/route/r1", (api) => api.getPlans("r1").catch(String)],

  [
    "GET /sales/sales-charts?from=2024-01-01&to=2024-01-31&filterBy=net&chartType=topProducts&pageSize=20&creators=c1",
    (api) => api.getChart("topProducts", "20", "2024-01-01", "2024-01-31", "&creators=c1", ""),
  ],
  ["GET /sales/day-report?repid=r1&day=2024-01-31", (api) => api.getEndOfDayReport("r1", "2024-01-31")],
  ["POST /media/v1/media/images/upload", (api) => api.uploadImage(image), upload],
  ["GET /sales/media?per_page=100&page=1&repID=ME", (api) => api.getMedia()],
  ["GET /sales/media-storage?page=1&per_page=50&populatedKeys[]=media", (api) => api.fetchMediaStorage()],
  ["POST /sales/clicks", (api) => api.postAssignedMediaClick(write), { body: write }],
])("%s", async (request, send, more = {}) => {
  const world = office.world("calls")
  world.received = []
  await send(phone.api)
  const [received] = world.received
  expect(requestLine(received!).replaceAll(phone.userId, "ME")).toBe(request)
  expect(received).toMatchObject(more)
})
