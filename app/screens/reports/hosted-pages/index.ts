export {
  DashboardsWebViewScreen,
  HistoryScreen,
  RepReportsWebViewScreen,
  TimelineWebViewScreen,
} from "./hosted-pages"
