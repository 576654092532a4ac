import { StyleSheet, View } from "react-native"
import { Icon } from "../../components/icon"
import { Pressable } from "../../components/pressable"
import { Text } from "../../components/text"
import type { TxKey } from "../../i18n"
import {
  type Priority,
  priorityColor,
  statusType,
  type WorkOrderStatus,
} from "../../models/service-store/work-orders"
import { color, tailwindPalette, typography } from "../../theme"
import { capitalize } from "../../utils"

const isStatus = (status: string): status is WorkOrderStatus => Object.hasOwn(statusType, status)
const isPriority = (priority: string): priority is Priority => Object.hasOwn(priorityColor, priority)

export const statuses = Object.keys(statusType) as WorkOrderStatus[]
export const statusTx = (status: WorkOrderStatus) => `workOrders.${status}` satisfies TxKey
/** The icon and colours of a status. A status that this version doesn't know looks like "open". */
export const lookOf = (status = "") => statusType[isStatus(status) ? status : "open"]

/** The status of a work order. A press offers the others. */
export const StatusChip = ({ status, onPress }: { status: string; onPress: () => void }) => {
  const { icon, style } = lookOf(status)
  return (
    <Pressable
      role="button"
      hitSlop={10}
      onPress={onPress}
      style={[styles.chip, style.backgroundColor ? { backgroundColor: style.backgroundColor } : styles.edged]}
    >
      <Icon name={icon} size={16} color={style.color} />
      <Text
        tx={isStatus(status) ? statusTx(status) : undefined}
        text={status}
        style={[styles.chipText, { color: style.color }]}
      />
      <Icon name="caret-down" size={12} color={style.color} />
    </Pressable>
  )
}

export const PriorityPill = ({ priority }: { priority?: string | null }) =>
  priority ? (
    <View style={[styles.pill, { backgroundColor: priorityColor[isPriority(priority) ? priority : "none"] }]}>
      <Text style={styles.pillText}>{capitalize(priority)}</Text>
    </View>
  ) : null

const styles = StyleSheet.create({
  chip: {
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    minHeight: 28,
    paddingHorizontal: 8,
    borderWidth: 1,
    borderColor: "transparent",
    borderRadius: 6,
  },
  edged: { borderColor: tailwindPalette.gray[300] },
  chipText: { fontSize: 14, lineHeight: 20 },
  pill: { minWidth: 64, alignItems: "center", paddingHorizontal: 12, paddingVertical: 2, borderRadius: 14 },
  pillText: { fontFamily: typography.bold, fontSize: 13, lineHeight: 20, color: color.light },
})
