import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { useReturn } from "../../../components/back-online"
import { useNavigation } from "../../../components/navigating"
import { NoData } from "../../../components/no-data"
import { PagedList } from "../../../components/paged-list"
import { Pressable } from "../../../components/pressable"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { color } from "../../../theme"
import { currencyFormat, getFormattedDate, showTryAgain, statusColor } from "../../../utils"

type Orders = RootStore["salesOrderStore"]
type Order = Orders["proformaList"][number]

/** The representative's sales orders, the newest first. */
export const SaleOrdersReportScreen = observer(function SaleOrdersReportScreen() {
  const { navigate } = useNavigation()
  const { salesOrderStore, settingsStore } = useStores()

  const load = async () => {
    await salesOrderStore.getPorformalist()
    if (salesOrderStore.hasError) showTryAgain()
  }
  const begin = () => {
    salesOrderStore.updateProformaList([])
    salesOrderStore.updatePageNumber(1)
    salesOrderStore.updateTotalPages(1)
    salesOrderStore.updateTotalResults(0)
    salesOrderStore.updateNoMoreData(false)
    return load()
  }
  useReturn(salesOrderStore.renewProformaList)
  const goOn = async () => {
    const { pageNumber, totalPages } = salesOrderStore
    if (pageNumber > totalPages) return
    salesOrderStore.updatePageNumber(pageNumber + 1)
    await load()
    // The next attempt has to fetch the same page; otherwise it would be missing.
    if (salesOrderStore.hasError) salesOrderStore.updatePageNumber(pageNumber)
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="salesReprotScreen.saleOrders" />
      <PagedList
        data={salesOrderStore.proformaList}
        keyExtractor={({ sync_id }, index) => sync_id || `${index}`}
        renderItem={({ item, index }) => (
          <OrderRow
            order={item}
            position={index + 1}
            currency={settingsStore.salesSetting.currency}
            onPress={() => {
              salesOrderStore.updateProformaItem(item)
              navigate("saleOrderDetailsScreen")
            }}
          />
        )}
        onOpen={begin}
        onRefresh={begin}
        refreshTx="common.pullToRefresh"
        onMore={goOn}
        loadingTx="salesReprotScreen.loadingOrders"
        moreTx="salesReprotScreen.loadingMoreOrders"
        empty={<NoData isUnknown={salesOrderStore.hasError} />}
        end={salesOrderStore.noMoreData && <Text tx="salesReprotScreen.noMoreOrders" />}
      />
    </View>
  )
})

type OrderRowProps = { order: Order; position: number; currency?: string | null; onPress: () => void }

const OrderRow = ({ order, position, currency, onPress }: OrderRowProps) => {
  const tint = statusColor(order.status)
  return (
    <Pressable role="link" onPress={onPress} style={({ pressed }) => [styles.row, pressed && styles.pressed]}>
      <Text numberOfLines={1} style={styles.name}>{`${position}- ${order.client_name ?? ""}`}</Text>
      <View style={styles.line}>
        <Text style={styles.grow}>{order.serial_number?.formatted}</Text>
        <View style={[styles.badge, tint && { backgroundColor: tint }]}>
          <Text style={tint ? styles.status : styles.plainStatus}>{order.status?.toUpperCase()}</Text>
        </View>
      </View>
      <View style={styles.line}>
        <Text style={styles.grow}>
          {`${translate("salesReprotScreen.total")}:${currencyFormat(order.total, currency)}`}
        </Text>
        <Text>{getFormattedDate(order.createdAt, "YYYY-MM-DD")}</Text>
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  row: {
    gap: 6,
    paddingVertical: 12,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  pressed: { backgroundColor: color.lightGray },
  name: { fontSize: 16, fontWeight: "bold" },
  line: { flexDirection: "row", alignItems: "center", gap: 8 },
  grow: { flex: 1 },
  badge: { borderRadius: 4, paddingHorizontal: 8, paddingVertical: 3 },
  // The shadow keeps white text readable on light colours.
  status: {
    color: color.light,
    fontSize: 13,
    fontWeight: "bold",
    textShadowColor: "rgba(0, 0, 0, 0.75)",
    textShadowRadius: 3,
  },
  plainStatus: { fontSize: 13, fontWeight: "bold" },
})
