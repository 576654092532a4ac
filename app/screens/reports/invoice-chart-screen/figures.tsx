/*
 * Chooses one view of the sales report by `kind`: a line chart by day, a pie chart by category, a
 * bar chart of top products, or cards with totals. The figures come from `reportsStore`, and the
 * charts get plain arrays of numbers and labels. Amounts for the charts are divided by 1000 first,
 * while the cards hand the stored total to `currencyFormat` undivided.
 */
import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { Text } from "../../../components/text"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { currencyFormat } from "../../../utils"
import { BarCharts, LineCharts, PieChartModal } from "../charts"

/**
 * There are 20 colors, taken by index. The 21st part begins again with the first one.
 */
const sliceColors = [
  ...["#2ecc71", "#e74c3c", "#17c0eb", "#8e44ad", "#f39c12", "#575fcf", "#badc58", "#e056fd", "#f9ca24"],
  ...["#7ed6df", "#4b4b4b", "#30336b", "#67e6dc", "#e84118", "#ffb8b8", "#AD1457", "#FF7043", "#32ff7e"],
  ...["#01a3a4", "#ff9ff3"],
]
/**
 * The stored totals are in thousandths: 12500 becomes 12.5.
 */
const inUnits = ({ totalPrice }: { totalPrice: number }) => totalPrice / 1000

/** The charts and cards of the report. A separate observer, so that only new figures redraw them. */
export const Figures = observer(function Figures({
  kind,
}: {
  kind: "summary" | "days" | "parts" | "products"
}) {
  // All three lists are read before `kind` is looked at, so a change to any of them redraws this
  // component, whichever chart it shows.
  const { issueDateSummary, salesByCategory, topProducts } = useStores().reportsStore
  if (kind === "days") {
    return (
      <LineCharts
        data={issueDateSummary.map(inUnits)}
        labels={issueDateSummary.map(({ issue_date }) => issue_date)}
      />
    )
  }
  if (kind === "parts") {
    return (
      <PieChartModal
        data={salesByCategory.map((part, index) => ({
          name: part.name,
          population: inUnits(part),
          color: sliceColors[index % sliceColors.length] ?? "",
          legendFontColor: "#7F7F7F",
          legendFontSize: 13,
        }))}
      />
    )
  }
  if (kind === "products") {
    return (
      <BarCharts
        data={topProducts.map(inUnits)}
        labels={topProducts.map(({ product_name }) => product_name)}
      />
    )
  }
  // The remaining kind, "summary", has its own observer, so the cards follow their values without
  // the charts' lists.
  return <Summary />
})

/**
 * Each inner list is a row of cards. The titles are both the text on the card and the keys of
 * `invoicesSummary`, so changing the wording here would also break the lookup.
 */
const cards = [["Total Sales"], ["Clients Sold", "Variants Sold"], ["Invoices", "Returns"]] as const

const Summary = observer(function Summary() {
  const { reportsStore, settingsStore } = useStores()
  const shownValue = (title: (typeof cards)[number][number]) => {
    const value = reportsStore.invoicesSummary[title]
    // Not loaded yet, which isn't the same as nothing sold.
    if (value === undefined) return "—"
    // Only the total is money and gets the currency of the sales settings. The others are shown as
    // plain numbers, so a loaded zero reads "0" and not a dash.
    return title === "Total Sales" ? currencyFormat(value, settingsStore.salesSetting.currency) : `${value}`
  }
  return (
    <View style={styles.cards}>
      {cards.map((titles) => (
        <View key={titles[0]} style={styles.cardRow}>
          {titles.map((title) => (
            <View key={title} style={styles.card}>
              <Text style={styles.cardTitle}>{title}</Text>
              <Text style={styles.cardValue}>{shownValue(title)}</Text>
            </View>
          ))}
        </View>
      ))}
    </View>
  )
})

const styles = StyleSheet.create({
  cards: { gap: 12, padding: 16 },
  cardRow: { flexDirection: "row", gap: 12 },
  card: { flex: 1, gap: 4, padding: 16, borderRadius: 12, backgroundColor: color.greyBackground },
  cardTitle: { fontSize: 13, color: color.grey_600 },
  cardValue: { fontSize: 20, lineHeight: 30, fontWeight: "bold" },
})
