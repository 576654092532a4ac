import { UserHelper } from "../../helpers/user-helper"
import { type CommentTarget, type NewComment, visitTimeline } from "../timeline-store/visit-timeline"

type Time = number | string

/**
 * What a representative did at clients. No screen uses this store: the history is a page of the back office, whose
 * address `hosted-pages.ts` makes.
 */
export const HistoryStoreModel = visitTimeline("HistoryStore").actions((self) => ({
  loadVisits: (page: number, clients?: string[], from?: Time, to?: Time) =>
    self.loadPage(page, () => self.environment.api.getTimeline(page, clients, from, to)),

  postNewComment: (comment: Partial<NewComment>, target: CommentTarget) =>
    self.postAs(
      async () => {
        const { user_id, user_name } = await new UserHelper().getUser()
        return { userId: user_id, userName: user_name, userType: "rep" }
      },
      comment,
      target,
    ),
}))
