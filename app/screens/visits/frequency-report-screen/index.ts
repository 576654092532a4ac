export { FrequencyReportScreen } from "./frequency-report-screen"
