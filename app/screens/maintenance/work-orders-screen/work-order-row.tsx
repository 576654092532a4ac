import { memo } from "react"
import { StyleSheet, View } from "react-native"
import Animated from "react-native-reanimated"
import { Icon } from "../../../components/icon"
import { RecordNote, RecordRow } from "../../../components/record-list"
import { Text } from "../../../components/text"
import type { RootStore } from "../../../models"
import { priorityColor } from "../../../models/service-store/work-orders"
import { typography } from "../../../theme"
import { renderName } from "../../../utils"
import { PriorityPill, StatusChip } from "../marks"

export type Entry = RootStore["serviceStore"]["groupByWorkOrders"][string][number]

type WorkOrderRowProps = {
  order: Entry
  /** Whether the running visit is linked to this order. */
  isVisited: boolean
  onPress: (order: Entry) => unknown
  onPressStatus: (order: Entry) => void
}

const isOverdue = ({ due_date, status, isPlanned }: Entry) =>
  !!due_date && due_date < Date.now() && status !== "done" && !isPlanned

export const WorkOrderRow = memo(function WorkOrderRow({
  order,
  isVisited,
  onPress,
  onPressStatus,
}: WorkOrderRowProps) {
  return (
    <RecordRow
      name={renderName(order.name, order.local_name)}
      picture={order.cover_photo}
      isDimmed={order.isPlanned}
      mark={isVisited && <Animated.View style={[styles.dot, pulse]} />}
      onPress={() => onPress(order)}
      controls={
        <View pointerEvents="box-none" style={styles.marks}>
          {order.isPlanned ? (
            <View pointerEvents="none" style={styles.badge}>
              <Icon name="pin" type="MaterialCommunityIcons" size={16} color={priorityColor.none} />
              <Text tx="workOrders.planned" style={styles.planned} />
            </View>
          ) : (
            <StatusChip status={order.status} onPress={() => onPressStatus(order)} />
          )}
          <View pointerEvents="none">
            {order.priority_human !== "none" && <PriorityPill priority={order.priority_human} />}
          </View>
        </View>
      }
    >
      <RecordNote text={order.client.name}>
        {isOverdue(order) && (
          <View style={styles.badge}>
            <Icon name="time-outline" size={15} color={overdue} />
            <Text tx="workOrders.overDue" style={styles.overdue} />
          </View>
        )}
      </RecordNote>
    </RecordRow>
  )
})

const overdue = "#f35353"

const pulse = {
  animationName: { from: { opacity: 1 }, to: { opacity: 0.3 } },
  animationDuration: 500,
  animationTimingFunction: "ease-out",
  animationIterationCount: "infinite",
  animationDirection: "alternate",
} as const

const styles = StyleSheet.create({
  dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: "#47bc84" },
  marks: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: 8 },
  badge: { flexDirection: "row", alignItems: "center", gap: 4 },
  planned: { fontFamily: typography.bold, fontSize: 14 },
  overdue: { fontSize: 13, lineHeight: 20, color: overdue },
})
