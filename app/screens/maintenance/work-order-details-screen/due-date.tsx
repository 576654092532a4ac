import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Text } from "../../../components/text"
import { getFormattedDate } from "../../../utils"
import { lookOf } from "../marks"

/** The due date of a work order. A cancelled order can be overdue, too. */
export const DueDate = ({ date, status }: { date: number; status?: string }) => {
  const isOverdue = date < Date.now() && status !== "done"
  const { style } = lookOf(isOverdue ? "cancelled" : "done")
  return (
    <View style={[styles.pill, { borderColor: style.color, backgroundColor: style.backgroundColor }]}>
      {isOverdue && (
        <>
          <Icon name="stop-circle-outline" size={16} color={style.color} />
          <Text tx="workOrders.overDue" style={[styles.text, { color: style.color }]} />
        </>
      )}
      <Text style={[styles.text, { color: style.color }]}>{getFormattedDate(date, "YYYY-MM-DD")}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  pill: {
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderWidth: 1,
    borderRadius: 16,
  },
  text: { fontSize: 14, lineHeight: 20 },
})
