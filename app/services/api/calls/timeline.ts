import { recordIds } from "../../../database/record-ids"
import { remembered } from "../../../database/remembered"
import { generateUUID } from "../../../utils/ids"
import { missing } from "../../../utils/missing"
import { Form, FormDetails, FormResult, Reminder } from "../models/forms"
import {
  _detectFormItemState,
  _getActivites,
  _getAndFormatFormResults,
  _getComments,
  _getDuration,
  _pushActivites,
  type ActivityType,
  Comment,
  VisitTimeline,
} from "../models/timeline"
import {
  badData,
  type Connection,
  call,
  list,
  ok,
  type Page,
  readEach,
  rethrowWrapped,
  throwServerMessage,
} from "../runner"
import { CURRENT_USER_ID } from "../transport/addresses"
import type { HttpResult } from "../transport/http-client"

type Time = number | string
type Filter = Readonly<Record<string, unknown>>

/** The back office reads some lists as JSON text. */
const asText = (ids: unknown) => (ids ? JSON.stringify(ids) : undefined)

/** The visits of one day, in the order in which they were received. */
export type TimelineDay = { id: string; date: string; visitId: string; activities: VisitTimeline[] }

/** The latest day first. */
function byDay(visits: VisitTimeline[]) {
  const days = new Map<string, TimelineDay>()
  for (const visit of visits) {
    const { date, visitId } = visit
    const day = days.get(date)
    if (day) day.activities.push(visit)
    else days.set(date, { id: generateUUID(), date, visitId, activities: [visit] })
  }
  const timeOf = (day: TimelineDay) => Number(day.activities[0]?.timestamp)
  return [...days.values()].sort((one, other) => timeOf(other) - timeOf(one))
}

const timelineOf = ({ data, total_pages }: Page<object>) =>
  ok({
    timeline: {
      totalPages: total_pages,
      visits: byDay(readEach(data, (visit) => VisitTimeline.from(visit))),
    },
  })

/** Some representatives see only their own visits. */
function visitsOf() {
  const user = remembered("User", recordIds.USER_SCHEMA_ID)
  if (!user) throw missing("representative")
  return user.user_permissions?.rep_can_access_shared_history ? undefined : asText([user.user_id])
}

/** Makes a method of `Api` from a function that only converts received records, without a request. */
const offline =
  <Args extends unknown[], Result>(work: (...args: Args) => Result) =>
  (_api: Connection, ...args: Args) =>
    work(...args)

type NewComment = Pick<Comment, "comment" | "time" | "userId" | "userName" | "userType"> & { name?: string }

/** The clients planned for each day, by the routes to which they belong. */
export type JourneyPlan = {
  build?: {
    /** "YYYY-MM-DD" */
    day: string
    list: {
      client: { _id: string; name: string }
      calendar: { _id: string }
      route?: { _id: string; name: string } | null
    }[]
  }[]
}

/** Forms, the visit timeline with its comments, the journey calendar and reminders. */
export const timelineCalls = {
  getForms: list({
    request: () => ({
      path: `/form?reps=${encodeURIComponent(JSON.stringify([CURRENT_USER_ID]))}`,
      query: { disabled: false, page: 1, per_page: 50 },
      laterTimeout: 120_000,
    }),
    item: (form: object) => Form.from(form),
    answer: (forms) => ok({ forms }),
    onLaterProblem: badData,
    onError: badData,
  }),

  getFormDetails: call({
    request: (formId: string) => ({ path: `/form/${formId}` }),
    answer: ({ fields }: { fields: object[] }) =>
      ok({ formDetails: fields.map((field) => FormDetails.from(field)) }),
    onError: badData,
  }),

  submitForm: call({
    request: (result: object) => ({ method: "post", path: "/activity-form-result", body: result }),
  }),

  /** One page of a form's submitted answers: the first, or the one at the given address. */
  getFormsHistory: call({
    request: (
      formId: string,
      clientId: string | null | undefined,
      representativeId: string,
      from: Time,
      to: Time,
      nextPageUrl?: string | null,
    ) => ({
      path: "/activity-form-result",
      query: {
        page: 1,
        form_id: formId,
        user: asText([representativeId]),
        client: clientId ? asText([clientId]) : undefined,
        from_time: from,
        to_time: to,
      },
      page: nextPageUrl,
    }),
    answer: (page: Page<object>) =>
      ok({ forms: readEach(page.data, (result) => FormResult.from(result)), responseData: page }),
    onError: badData,
  }),

  getTimeline: call({
    request: async (page = 1, clients?: string[], from?: Time, to?: Time) => ({
      path: "/visit",
      query: {
        per_page: 10,
        page,
        populatedKeys: ["notes", "tasks", "photos", "forms", "audits", "tags", "availability"],
        rep: visitsOf(),
        client: asText(clients),
        from,
        to,
      },
    }),
    answer: timelineOf,
    onError: badData,
  }),

  getAdminTimeline: call({
    request: (page = 1, clients?: string[], from?: Time, to?: Time, reps?: string[]) => ({
      base: "main",
      path: "/api/v2/visit",
      query: { per_page: 10, page, reps: asText(reps), clients: asText(clients), from, to },
    }),
    answer: timelineOf,
    onError: badData,
  }),

  postNewComment: (
    api: Connection,
    { comment, time, userId, userName, userType, name }: NewComment,
    { activityId, activityType }: { activityId: string; activityType: ActivityType },
  ) =>
    call({
      request: () => ({
        method: "post",
        base: "main",
        path: `/api/v2/activity/${activityType}/comment/${activityId}`,
        headers: { username: name },
        body: { comment, time, user_id: userId, user_name: userName, user_type: userType },
      }),
      // The answer has no comment in it, so that the phone makes its own.
      answer: () =>
        ok({ comment: new Comment({ id: generateUUID(), comment, time, userId, userName, userType }) }),
      onError: badData,
    })(api),

  getNewJourneyToCalendar: call({
    request: (planId: string) => ({ path: `/plan/${planId}`, timeout: 1_200_000 }),
    answer: (plan: JourneyPlan) => plan,
    onProblem: throwServerMessage,
  }),

  submitCalendarSelectedClients: call({
    request: (calendar: object) => ({
      method: "post",
      path: "/calendar?assignedToMe=true",
      body: calendar,
    }),
    answer: (_body: unknown, response: HttpResult) => response,
    onProblem: throwServerMessage,
  }),

  getCalendarById: call({
    request: (calendarId: string) => ({ path: `/calendar/${calendarId}` }),
    answer: (_body: unknown, response: HttpResult) => response,
    onProblem: throwServerMessage,
  }),

  updateCalendar: call({
    request: (calendarId: string, calendar: object) => ({
      method: "put",
      path: `/calendar/${calendarId}`,
      body: calendar,
    }),
    onProblem: throwServerMessage,
  }),

  getClientReminders: list({
    request: (filter: Filter = {}) => ({
      path: "/reminders",
      query: { page: 1, per_page: 10_000, populatedKeys: ["cover_photo"], ...filter },
    }),
    item: (reminder: object) => Reminder.from(reminder),
    onProblem: throwServerMessage,
    onError: rethrowWrapped,
  }),

  addReminder: call({
    request: (reminder: object) => ({ method: "post", path: "/reminders", body: reminder, timeout: 8000 }),
    answer: (body: object) => body,
    onError: rethrowWrapped,
  }),

  UpdateReminder: call({
    request: (reminder: object, reminderId: string) => ({
      method: "put",
      path: `/reminders/${reminderId}`,
      body: reminder,
      timeout: 20_000,
    }),
    answer: (body: object) => body,
    onError: rethrowWrapped,
  }),

  _getDuration: offline(_getDuration),
  _detectFormItemState: offline(_detectFormItemState),
  _getAndFormatFormResults: offline(_getAndFormatFormResults),
  _pushActivites: offline(_pushActivites),
  _getActivites: offline(_getActivites),
  _getComments: offline(_getComments),
}
