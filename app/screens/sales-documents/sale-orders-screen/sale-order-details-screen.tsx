import { observer } from "mobx-react-lite"
import { FlatList, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { AmountRows } from "../../../components/amount-rows"
import { inkOn } from "../../../components/button"
import { PiecePrice } from "../../../components/piece-price"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { counted, type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { getFormattedDate, isolated, statusColor } from "../../../utils"

const labels = [
  "salesReprotScreen.subTotal",
  "salesReprotScreen.discountAmmount",
  "salesReprotScreen.taxableSubTotal",
  "salesReprotScreen.taxAmmount",
  "salesReprotScreen.grandTotal",
] as const

/** One sales order: its lines, its amounts, and the reason if it was rejected. */
export const SaleOrderDetailsScreen = observer(function SaleOrderDetailsScreen() {
  const { bottom } = useSafeAreaInsets()
  const { salesOrderStore, salesStore, settingsStore } = useStores()
  const { currency } = settingsStore.salesSetting
  const order = salesOrderStore.proformaItem
  const tint = statusColor(order?.status)
  const items = order?.items ?? []

  return (
    <View style={styles.screen}>
      <View style={{ backgroundColor: tint }}>
        <ScreenHeader titleTx="salesReprotScreen.saleOrderDetails" ink={tint && inkOn(tint)} />
      </View>
      <FlatList
        data={items}
        keyExtractor={(_line, index) => `${index}`}
        contentContainerStyle={{ paddingBottom: 24 + bottom }}
        ListHeaderComponent={
          <View style={styles.section}>
            <View style={styles.line}>
              <Text tx="salesReprotScreen.orderNumber" style={styles.grow} />
              <Text style={styles.strong}>{order?.serial_number?.formatted}</Text>
            </View>
            <View style={styles.line}>
              <Text style={styles.grow}>
                {`${translate("salesReprotScreen.status")} `}
                <Text style={[styles.strong, styles.status, tint && { color: tint }]}>
                  {order?.status?.toUpperCase()}
                </Text>
              </Text>
              <Text>{order && getFormattedDate(order.createdAt, "DD-MM-YYYY")}</Text>
            </View>
            <Text role="heading" tx="salesReprotScreen.salesOrder" style={styles.heading} />
            <Text>{counted(items.length, "salesReprotScreen.salesOrder", { gap: "  " })}</Text>
          </View>
        }
        renderItem={({ item }) => (
          <View style={styles.item}>
            <Text style={styles.strong}>
              {Object.values(salesStore.namesOf(item.variant)).map(isolated).join(" - ")}
            </Text>
            <PiecePrice line={item} currency={currency} />
          </View>
        )}
        ListFooterComponent={
          <>
            <View style={styles.separator} />
            <View style={styles.section}>
              <View>
                <AmountRows document={order ?? {}} prefix="" labels={labels} currency={currency} />
              </View>
              <Note titleTx="salesReprotScreen.comment">
                {order?.comment || translate("salesReprotScreen.noComment")}
              </Note>
              {order?.status === "rejected" && order.cycle?.note && (
                <Note titleTx="salesReprotScreen.rejectionReason">{order.cycle.note}</Note>
              )}
            </View>
          </>
        }
      />
    </View>
  )
})

const Note = ({ titleTx, children }: { titleTx: TxKey; children: string | null }) => (
  <View style={styles.note}>
    <Text role="heading" tx={titleTx} style={styles.heading} />
    <Text>{children}</Text>
  </View>
)

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  section: { gap: 10, padding: 16 },
  line: { flexDirection: "row", alignItems: "center", gap: 8 },
  grow: { flex: 1 },
  strong: { fontWeight: "bold" },
  status: { textShadowColor: "rgba(0, 0, 0, 0.35)", textShadowRadius: 1 },
  heading: { fontSize: 17, fontWeight: "bold" },
  item: {
    gap: 4,
    paddingVertical: 10,
    paddingHorizontal: 16,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: color.line,
  },
  separator: { height: 12, backgroundColor: color.greyBackground },
  note: { gap: 4, marginTop: 8 },
})
