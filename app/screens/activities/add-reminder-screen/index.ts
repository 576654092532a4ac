export { AddReminderScreen } from "./add-reminder-screen"
