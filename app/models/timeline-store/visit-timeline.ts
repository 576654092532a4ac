import type { ClientRow } from "../../helpers/clients-helper"
import type { Api } from "../../services/api"
import type { TimelineDay } from "../../services/api/calls/timeline"
import type { Comment, FormItem } from "../../services/api/models/timeline"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"

type Shown = Readonly<Record<string, { readonly payload: readonly FormItem[] }>>
/** An activity of a visit, by the ids of the lists in which it lies. */
export type ActivityPlace = { visitId: string; parentActivityId: string; activityId: string }
export type CommentTarget = Parameters<Api["postNewComment"]>[1]
export type NewComment = Parameters<Api["postNewComment"]>[0]

/** Visits day by day, with their activities and comments. */
export const visitTimeline = (name: string) =>
  storeModel(name)
    // Received and only read: nothing of it belongs into a snapshot.
    .volatile(() => ({
      visits: [] as readonly TimelineDay[],
      /** What a filled form shows, by the key of its activity. */
      timelineActivites: {} as Shown,
      comments: [] as readonly Comment[],
      isRefreshing: false,
      pageNumber: 1,
      totalPageNumber: 0 as number | null,
      isTimelinePagesEnded: false,
      loadingMoreVisits: false,
      clients: [] as readonly ClientRow[],
    }))
    .views((self) => ({
      findFieldIndex: (key: string, activityKey: string) =>
        key
          ? (self.timelineActivites[activityKey]?.payload ?? []).findIndex((item) => item.key === key)
          : undefined,
      toPlainObject: <Value>(value: Value): Value => JSON.parse(JSON.stringify(value)),
    }))
    .actions((self) => ({
      ...setters(self, {
        updateIsRefreshing: "isRefreshing",
        setVisits: "visits",
        updateClients: "clients",
        setPageNumber: "pageNumber",
        updateTimelineActivites: "timelineActivites",
      }),
      updateTimelineProps<Name extends keyof typeof self>(property: Name, value: (typeof self)[Name]) {
        self[property] = value
      },
      /** Sets several properties at once, so that no screen shows only some of them changed. */
      take(values: object) {
        Object.assign(self, values)
      },
      updateVisits(visits: readonly TimelineDay[]) {
        self.visits = [...self.visits, ...visits]
      },
      addNewComment(comment: Comment) {
        self.comments = [...self.comments, comment]
      },
      getNextPageNumber: () => ++self.pageNumber,
      isPageEnded() {
        self.isTimelinePagesEnded = self.totalPageNumber !== null && self.pageNumber > self.totalPageNumber
      },

      /** Shows other comments. With a place, the former ones are stored in the activity there. */
      updateComments(comments: readonly Comment[] | null = [], place?: ActivityPlace) {
        const own = [...self.comments]
        const changed = <Entry extends { id: string }>(
          entries: readonly Entry[],
          id: string,
          change: (entry: Entry) => Partial<Entry>,
        ) => entries.map((entry) => (entry.id === id ? { ...entry, ...change(entry) } : entry))
        if (place) {
          self.visits = changed(self.visits, place.visitId, ({ activities: visits }) => ({
            activities: changed(visits, place.parentActivityId, ({ activities }) => ({
              activities: changed(activities, place.activityId, () => ({
                comments: own,
                commentsCount: own.length,
              })),
            })),
          }))
        }
        self.comments = comments ?? []
      },
    }))
    .actions((self) => ({
      /** Loads a page, and adds it to the end of the list. */
      async loadPage(page: number, question: () => ReturnType<Api["getTimeline"]>): Promise<void> {
        self.take({ status: "pending", isRefreshing: true, loadingMoreVisits: page !== 1 })
        const answer = await question().catch(() => undefined)
        const ended = { isRefreshing: false, loadingMoreVisits: false }
        if (answer?.kind !== "ok") return self.take({ ...ended, status: "error" })
        const { visits, totalPages } = answer.timeline
        self.take({
          ...ended,
          status: "done",
          visits: [...self.visits, ...visits],
          totalPageNumber: totalPages ?? null,
        })
      },

      /** Sends a comment, and adds it as the back office answers it. */
      async postAs(
        author: () => Promise<{ [Field in keyof NewComment]?: NewComment[Field] | null }>,
        comment: Partial<NewComment>,
        target: CommentTarget,
      ): Promise<void> {
        self.setStatus("pending")
        try {
          const body = { ...comment, ...(await author()) } as NewComment
          const answer = await self.environment.api.postNewComment(body, target)
          if (answer.kind === "ok") self.addNewComment(answer.comment)
          self.setStatus(answer.kind === "ok" ? "done" : "error")
        } catch {
          self.setStatus("error")
        }
      },
    }))
