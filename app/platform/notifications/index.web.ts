import { development } from "../development"
import type { Notifications } from "./types"

/** A browser shows none of them: the development panel lists what was posted. */
export const notifications: Notifications = {
  createChannel: async () => {},
  askPermission: async () => false,
  post: async (notification) => development.note("notification", notification),
  removeDelivered: async () => development.note("notifications removed", null),
}
