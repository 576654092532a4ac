import { AdminHelper } from "../../helpers/admin-helper"
import { ClientHelper } from "../../helpers/client-helper"
import { UserHelper } from "../../helpers/user-helper"
import { type CommentTarget, type NewComment, visitTimeline } from "./visit-timeline"

type Time = number | string

/**
 * The timeline of a representative or, for an admin, of all. No screen uses this store: the timeline is a page of the
 * back office, whose address `hosted-pages.ts` makes.
 */
export const TimelineStoreModel = visitTimeline("TimelineStore").actions((self) => ({
  loadVisits(page: number, clients?: string[], from?: Time, to?: Time, reps?: string[], role?: string) {
    const { api } = self.environment
    return self.loadPage(page, () =>
      role === "user"
        ? api.getTimeline(page, clients, from, to)
        : api.getAdminTimeline(page, clients, from, to, reps),
    )
  },

  postNewComment: (comment: Partial<NewComment>, target: CommentTarget) =>
    self.postAs(
      async () => {
        if (self.rootStore.preferencesStore.userRole === "admin") {
          const { admin_id, user_name, name } = await new AdminHelper().getAdmin()
          return { userId: admin_id, userName: user_name, userType: "admin", name }
        }
        const { user_id, user_name, name } = await new UserHelper().getUser()
        return { userId: user_id, userName: user_name, userType: "rep", name }
      },
      comment,
      target,
    ),

  async searchClients(text: string) {
    const found = await new ClientHelper().searchClients(text).catch(() => undefined)
    self.updateClients(found?.clients ?? [])
  },
}))
