export { EndOfDayReportScreen } from "./end-of-day-report-screen"
