import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { LongList } from "../../../components/long-list"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { Waiting } from "../waiting"
import { Figures } from "./figures"
import { type Row, rowsOf } from "./rows"

type ReportProps = {
  bottom: number
  /** Whether the sales are being grouped in another way. */
  isSplitLoading: boolean
  onBreakdown: () => void
}

/** One virtual list for the whole page, since six months have about 180 days and thousands of variants. */
export const Report = observer(function Report({ bottom, isSplitLoading, onBreakdown }: ReportProps) {
  const { reportsStore, settingsStore } = useStores()
  const { currency } = settingsStore.salesSetting
  return (
    <LongList
      data={rowsOf(reportsStore, isSplitLoading, currency)}
      keyExtractor={({ key }) => key}
      getItemType={({ kind }) => kind}
      renderItem={({ item }) => <ReportRow row={item} onBreakdown={onBreakdown} />}
      contentContainerStyle={{ paddingBottom: bottom + 24 }}
    />
  )
})

const ReportRow = ({ row, onBreakdown }: { row: Row; onBreakdown: () => void }) => {
  switch (row.kind) {
    case "heading":
      return (
        <View style={styles.heading}>
          <Text role="heading" style={styles.headingText}>
            {row.text}
          </Text>
          {row.isBreakdown && <BreakdownButton onPress={onBreakdown} />}
        </View>
      )
    case "columns":
    case "cells":
    case "totals":
      return (
        <View style={[styles.line, row.kind !== "cells" && styles.dark]}>
          {row.cells.map((cell, column) => (
            <Text
              key={column}
              numberOfLines={row.kind === "columns" ? undefined : 2}
              style={[styles.cell, widths[column], row.kind !== "cells" && styles.bold]}
            >
              {cell}
            </Text>
          ))}
        </View>
      )
    case "waiting":
      return (
        <View style={styles.waiting}>
          <Waiting />
        </View>
      )
    default:
      return <Figures kind={row.kind} />
  }
}

const BreakdownButton = observer(function BreakdownButton({ onPress }: { onPress: () => void }) {
  return (
    <Pressable role="button" onPress={onPress} style={styles.breakdown}>
      <Text>{useStores().reportsStore.categoryTypeStatus}</Text>
      <Icon name="chevron-down" size={18} />
    </Pressable>
  )
})

const widths = [{ flex: 4 }, { flex: 2, textAlign: "right" }, { flex: 3, textAlign: "right" }] as const

const styles = StyleSheet.create({
  heading: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    minHeight: 56,
    marginTop: 16,
    paddingHorizontal: 16,
  },
  headingText: { flexShrink: 1, fontSize: 17, fontWeight: "bold" },
  breakdown: {
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    minHeight: 44,
    paddingHorizontal: 14,
    borderRadius: 22,
    backgroundColor: color.greyBackground,
  },
  line: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 44,
    paddingVertical: 8,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  waiting: { height: 220 },
  dark: { backgroundColor: color.greyBackground },
  cell: { fontSize: 14, lineHeight: 20 },
  bold: { fontWeight: "bold" },
})
