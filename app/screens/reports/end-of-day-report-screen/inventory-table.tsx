import { memo } from "react"
import { ScrollView, StyleSheet, useWindowDimensions, View } from "react-native"
import { Text } from "../../../components/text"
import type { InventoryRow } from "../../../models/reports-store/reports-store"
import { color } from "../../../theme"
import { signed } from "../../../utils"
import { figure } from "./figure"

const columns = [
  { head: "endOfDayReportScreen.product", cell: ({ product }: InventoryRow) => product },
  { head: "endOfDayReportScreen.openQty", cell: ({ openQty }: InventoryRow) => signed(openQty) },
  { head: "endOfDayReportScreen.transfer", cell: ({ transfer }: InventoryRow) => figure(transfer) },
  { head: "endOfDayReportScreen.sales", cell: ({ sales }: InventoryRow) => figure(sales) },
  { head: "endOfDayReportScreen.returns", cell: ({ returns }: InventoryRow) => figure(returns) },
  { head: "endOfDayReportScreen.adjustments", cell: ({ adjustment }: InventoryRow) => figure(adjustment) },
  { head: "endOfDayReportScreen.endQty", cell: ({ endQty }: InventoryRow) => signed(endQty) },
] as const
const [product, ...figures] = columns

const rowHeight = 44
/** How many rows are drawn or left out together. */
const step = 20

/** The step of rows at this distance from the top of the table. */
export const stepAt = (distance: number) => Math.max(0, Math.floor(distance / rowHeight / step))

type InventoryTableProps = {
  rows: readonly InventoryRow[]
  /** The step of rows to which the page has been scrolled. */
  at: number
}

/**
 * The movements of the stock. The figures scroll sideways while the page scrolls down, which no list of the
 * platform can do, so this table itself draws only the rows near the window.
 */
export const InventoryTable = memo(function InventoryTable({ rows, at }: InventoryTableProps) {
  const window = useWindowDimensions()
  const first = Math.max(0, at - 1) * step
  const drawn = rows.slice(first, first + 3 * step + Math.ceil(window.height / rowHeight))
  const width = window.width / 2
  const part = (shown: readonly (typeof columns)[number][]) => (
    <View>
      <View style={[styles.row, styles.head]}>
        {shown.map(({ head }) => (
          <Text key={head} tx={head} numberOfLines={1} style={[styles.cell, styles.bold, { width }]} />
        ))}
      </View>
      <View style={{ height: rows.length * rowHeight, paddingTop: first * rowHeight }}>
        {drawn.map((row, index) => (
          <View key={first + index} style={styles.row}>
            {shown.map(({ head, cell }) => (
              <Text key={head} numberOfLines={1} style={[styles.cell, { width }]}>
                {cell(row)}
              </Text>
            ))}
          </View>
        ))}
      </View>
    </View>
  )
  return (
    <View style={styles.table}>
      <View style={styles.products}>{part([product])}</View>
      <ScrollView horizontal>{part(figures)}</ScrollView>
    </View>
  )
})

const styles = StyleSheet.create({
  table: { flexDirection: "row" },
  products: { borderEndWidth: 1, borderEndColor: color.line },
  row: {
    flexDirection: "row",
    alignItems: "center",
    height: rowHeight,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  head: { backgroundColor: color.greyBackground },
  cell: { paddingHorizontal: 16, fontSize: 14 },
  bold: { fontWeight: "bold" },
})
