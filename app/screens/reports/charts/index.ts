export { BarCharts } from "./bar-charts"
export { LineCharts } from "./line-charts"
export { PieChartModal } from "./pie-chart-modal"
