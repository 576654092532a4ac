import { type Ref, useImperativeHandle, useRef, useState } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { BottomSheet, type SheetHandle } from "../../../components/bottom-sheet"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { RadioMark } from "../../../components/radio-button"
import { Text } from "../../../components/text"
import { useStores } from "../../../models"
import { color, typography } from "../../../theme"
import { lookOf, statuses, statusTx } from "../marks"
import { useStatusChange } from "../use-status-change"

type Order = { readonly _id: string; readonly status: string }
export type StatusSheetHandle = { show: (order: Order) => void }

/** Chooses another status for a work order. */
export const StatusSheet = ({ ref }: { ref: Ref<StatusSheetHandle> }) => {
  const sheet = useRef<SheetHandle>(null)
  const [order, setOrder] = useState<Order>()
  const { serviceStore } = useStores()
  const { comingTo, change } = useStatusChange()
  const shown = useRef<Order>(undefined)
  useImperativeHandle(
    ref,
    () => ({
      show(next) {
        shown.current = next
        setOrder(next)
        sheet.current?.show()
      },
    }),
    [],
  )

  const choose = async (status: string) => {
    const isDone = order && (await change(order._id, status))
    // On a slow network, the sheet may be open for another order by now.
    if (isDone && shown.current === order) await sheet.current?.hide()
  }

  const coming = comingTo(order?._id)
  const current = coming ?? order?.status
  const canTakeBack = !coming && !!order && serviceStore.isStatusWaiting(order._id)
  return (
    <BottomSheet id="workorder_status_sheet" ref={sheet} gestureEnabled>
      <Text role="heading" tx="workOrders.changeStatus" style={styles.title} />
      <View style={{ paddingBottom: 12 }}>
        {statuses.map((status) => {
          const { icon, style } = lookOf(status)
          const isCurrent = status === current
          return (
            <Pressable
              key={status}
              role="radio"
              aria-checked={isCurrent}
              disabled={isCurrent && !canTakeBack}
              onPress={() => choose(status)}
              style={[styles.row, isCurrent && { backgroundColor: style.backgroundColor }]}
            >
              <Icon name={icon} size={22} color={style.color} />
              <Text tx={statusTx(status)} style={[styles.text, { color: style.color }]} />
              {status === coming ? (
                <ActivityIndicator size="small" color={style.color} />
              ) : (
                <RadioMark selected={isCurrent} color={style.color} />
              )}
            </Pressable>
          )
        })}
      </View>
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  title: { padding: 16, fontFamily: typography.bold, fontSize: 17, color: color.text },
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 52, paddingHorizontal: 16 },
  text: { flex: 1, fontSize: 16 },
})
