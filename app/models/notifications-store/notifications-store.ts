import { plannedStore } from "../store-model"

export const NotificationsStoreModel = plannedStore("NotificationsStore", "backgroundTasksHandler").actions(
  () => ({ listenToNotifications() {} }),
)
