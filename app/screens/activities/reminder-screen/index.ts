export { ReminderScreen } from "./reminder-screen"
