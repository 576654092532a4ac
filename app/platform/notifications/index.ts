import * as Service from "expo-notifications"
import type { Notifications } from "./types"

const channelId = "12345"
const category = "with button"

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
  askPermission: async () => (await Service.requestPermissionsAsync()).granted,
  async post({ identifier, title, body, action }) {
    if (action) {
      const button = { identifier: "open", buttonTitle: action, options: { opensAppToForeground: true } }
      await Service.setNotificationCategoryAsync(category, [button])
    }
    await Service.scheduleNotificationAsync({
      identifier,
      content: {
        title,
        body,
        sound: "default",
        color: "red",
        ...(action && { categoryIdentifier: category }),
      },
      trigger: { channelId },
    })
  },
  removeDelivered: () => Service.dismissAllNotificationsAsync(),
}
