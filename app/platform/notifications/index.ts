import * as Service from "expo-notifications"
import type { Notifications } from "./types"

const channelId = "12345"

export const notifications: Notifications = {
  async createChannel() {
    Service.setNotificationHandler({
      handleNotification: async () => ({
        shouldShowBanner: true,
        shouldShowList: true,
        shouldPlaySound: true,
        shouldSetBadge: false,
      }),
    })
    await Service.setNotificationChannelAsync(channelId, {
      name: "Orvanta",
      description: "A channel to categorise your notifications",
      importance: Service.AndroidImportance.HIGH,
      sound: "default",
      enableVibrate: true,
    })
  },
  async post({ identifier, title, body }) {
    await Service.scheduleNotificationAsync({
      identifier,
      content: { title, body, sound: "default" },
      trigger: { channelId },
    })
  },
  removeDelivered: () => Service.dismissAllNotificationsAsync(),
}
