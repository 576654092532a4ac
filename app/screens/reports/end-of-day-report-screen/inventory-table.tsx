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

const rowHeight = 44
/** So many rows are drawn, or left out, together. */
const step = 20

/** The step in which a row lies that is so far below the table's beginning. */
export const stepAt = (distance: number) => Math.max(0, Math.floor(distance / rowHeight / step))

type InventoryTableProps = {
  rows: readonly InventoryRow[]
  /** The step of rows to which the page has been scrolled. */
  at: number
}

/**
 * How the stock moved. The table is wider than the window and scrolls sideways as a whole, within a page that scrolls
 * down: no list of the platform does both, so only the rows around the window are drawn here.
 */
export const InventoryTable = memo(function InventoryTable({ rows, at }: InventoryTableProps) {
  const window = useWindowDimensions()
  const first = Math.max(0, at - 1) * step
  const drawn = rows.slice(first, first + 3 * step + Math.ceil(window.height / rowHeight))
  const width = window.width / 2
  return (
    <ScrollView horizontal>
      <View>
        <View style={[styles.row, styles.head]}>
          {columns.map(({ head }) => (
            <Text key={head} tx={head} numberOfLines={1} style={[styles.cell, styles.bold, { width }]} />
          ))}
        </View>
        <View style={{ height: rows.length * rowHeight, paddingTop: first * rowHeight }}>
          {drawn.map((row, index) => (
            <View key={first + index} style={styles.row}>
              {columns.map(({ head, cell }) => (
                <Text key={head} numberOfLines={1} style={[styles.cell, { width }]}>
                  {cell(row)}
                </Text>
              ))}
            </View>
          ))}
        </View>
      </View>
    </ScrollView>
  )
})

const styles = StyleSheet.create({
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
