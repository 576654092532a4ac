/*
 * Draws the same six monthly values as a line, a bar and a pie chart, so that the three can be
 * compared.
 */
import { View } from "react-native"
import { BarCharts, LineCharts, PieChartModal } from "../../reports/charts"
import { both, type Section } from "../section"

/**
 * Months, values and colors belong together by index, so all three need six entries: the second
 * slice is Feb, 340.5 and "#e74c3c".
 */
const months = both("Jan Feb Mar Apr May Jun", "يناير فبراير مارس أبريل مايو يونيو").split(" ")
const values = [120, 340.5, 290, 510, 430.25, 615]
const colors = ["#2ecc71", "#e74c3c", "#17c0eb", "#8e44ad", "#f39c12", "#575fcf"]

const ChartsDemo = () => (
  <View style={{ gap: 24, marginHorizontal: -16 }}>
    <LineCharts data={values} labels={months} />
    <BarCharts data={values} labels={months} />
    <PieChartModal
      data={values.map((population, index) => ({
        name: months[index] ?? "",
        population,
        color: colors[index] ?? "",
        legendFontColor: "#7F7F7F",
        legendFontSize: 13,
      }))}
    />
  </View>
)

export const chartSections: Section[] = [{ title: "Charts", Demo: ChartsDemo }]
