import { translate } from "../../../i18n"
import { showAlert } from "../../../platform/alert"
import { device } from "../../../platform/device"
import { readableFailure } from "../../../utils/failures"
import { generateUUID } from "../../../utils/ids"
import { Visit } from "../models/clients"
import type { Problem } from "../problem"
import {
  badData,
  type Connection,
  call,
  errorMessage,
  list,
  ok,
  rethrowPrefixed,
  rethrowWrapped,
  returnKind,
  throwKind,
  throwMessage,
} from "../runner"
import { CURRENT_USER_ID } from "../transport/addresses"

export type VisitFeedback = { _id: string; label: string }

/** The working day of a representative. All times are in milliseconds. */
type WorkingDay = {
  startTime_unix: number[]
  endTime_unix: number[]
  timeFrame: { startOfDay: number; endOfDay: number; timeZone: string }
  timeZone: string
  groupedPlan?: object | null
  odometer?: number
  open: boolean
}

const event = (body: object) => ({
  method: "post" as const,
  path: "/events-log",
  body,
  headers: { "time-zone": device.timeZone() },
})

const dayFailed = "error fetch end time working "

/**
 * The representative's day in the field. A write that fails waits in the queue, except the start and end of
 * the working day: there, the representative has to see the failure.
 */
export const visitCalls = {
  getVisitFeedback: list({
    request: () => ({
      path: "/feedback-options",
      query: { disabled: false, page: 1, per_page: 40 },
      timeout: 1_200_000,
      laterTimeout: null,
    }),
    item: (option: VisitFeedback) => option,
    answer: (visitFeedback) => ok({ visitFeedback }),
  }),

  /** -1 for a client who was never visited. */
  getClientLastVisitDate: call({
    request: (clientId: string) => ({
      path: `/visit?user=${CURRENT_USER_ID}&client=${clientId}&latest=true`,
      timeout: 4000,
    }),
    answer: (visit: { time?: number } | null) => ok({ lastVisitDate: visit?.time ?? -1 }),
    onError: badData,
  }),

  getCurrentVisit: call({
    request: () => ({ path: "/visit?last=true", timeout: 4000 }),
    answer: (visit: object, { status }) =>
      status === 204
        ? ok({ noContent: true as const })
        : ok({ noContent: false as const, visit: Visit.from(visit) }),
    onError: badData,
  }),

  startVisit: call({
    request: (visit: object) => ({ method: "post", path: "/visit", body: visit, timeout: 6000 }),
    onError: badData,
  }),
  endVisit: call({
    request: (visit: { visit_id: string }) => ({
      method: "put",
      path: `/visit/${visit.visit_id}`,
      body: visit,
      timeout: 5000,
    }),
  }),

  postNewNote: call({
    request: (note: object) => ({ method: "post", path: "/activity-note", body: note }),
    onError: badData,
  }),
  submitPhoto: call({
    request: (photo: object) => ({ method: "post", path: "/activity-photo", body: photo }),
  }),
  submitBeforeAfter: call({
    request: (task: object) => ({ method: "post", path: "/activity-task", body: task, timeout: 20_000 }),
    onError: rethrowPrefixed("error in submit before and after"),
  }),
  submitAudit: call({
    request: (audit: object) => ({ method: "post", path: "/activity-audit", body: audit, timeout: 7000 }),
  }),

  postGeofenceAction: call({ request: (action: object) => event(action) }),
  postLiveTrackingState: call({
    request: (type: "PERMISSION_ON" | "PERMISSION_OFF", time: number) =>
      event({ type, time, sync_id: generateUUID() }),
  }),
  postEvents: call({
    request: (state: object) => event(state),
    onProblem: (): Problem => ({ kind: "unknown" }),
  }),

  startTimeWorking: call({
    request: (start: object) => ({ method: "post", path: "/day", body: start, timeout: 1_200_000 }),
    answer: (day: WorkingDay) => ({
      startTime: day.startTime_unix[0],
      endTime: day.timeFrame.endOfDay,
      timeZone: day.timeFrame.timeZone,
      startTimes: day.startTime_unix,
      endTimes: day.endTime_unix,
      plan: { ...day.groupedPlan },
      odometer: day.odometer,
    }),
    onProblem: throwKind,
    onError: (error) => {
      const ok = { text: translate("common.ok"), style: "cancel" } as const
      showAlert("Orvanta Pro", readableFailure(error).message, [ok], { cancelable: true })
      return rethrowWrapped(error)
    },
  }),
  endTimeWorking: call({
    request: (end: object) => ({ method: "put", path: "/day", body: end, timeout: 1_200_000 }),
    answer: ({ timeFrame, groupedPlan }: WorkingDay) => ({
      startTime: timeFrame.startOfDay,
      endTime: timeFrame.endOfDay,
      plan: { ...groupedPlan },
    }),
    onProblem: throwKind,
    onError: rethrowWrapped,
  }),
  /** Today's working day; without one, a day of no length that isn't open. */
  getStartEndOFDay: call({
    request: () => ({ path: "/day?day=today", timeout: 1_200_000 }),
    answer: (body: { data?: readonly WorkingDay[] } | null) => {
      // A back office may answer with an empty body where there is no working day.
      const day = body?.data?.[0]
      return day
        ? {
            startTime: day.startTime_unix?.[0] ?? 0,
            endTime: day.timeFrame?.endOfDay ?? 0,
            timeZone: day.timeZone,
            plan: day.groupedPlan,
            open: day.open,
          }
        : { startTime: 0, endTime: 0, timeZone: "Asia/Amman", plan: [], open: false }
    },
    onProblem: throwMessage(dayFailed, returnKind),
    onError: rethrowPrefixed(dayFailed, errorMessage),
  }),

  getPlans: (api: Connection, id: string) =>
    call({
      request: () => ({ path: `/route/${id}` }),
      answer: (route: { name: string; force_sequence: boolean }) => ({
        name: route.name,
        forceSequence: route.force_sequence,
        id,
      }),
      onProblem: throwMessage("error in today plans ", returnKind),
      onError: rethrowPrefixed("error in get today plans", errorMessage),
    })(api),
}
