/*
 * Shows three tiles above the checkout: one opens the sales screen for goods to sell, one for
 * goods to take back, and one asks for a sync. Each of the first two runs its checks in a fixed
 * order when pressed, and the first that fails ends the press. Both add their lines elsewhere;
 * here the invoice in the sales store is only read, for the numbers on the tiles.
 */
import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { useNavigation } from "../../../components/navigating"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color, typography } from "../../../theme"
import { showToast } from "../../../utils"

type DocumentButtonsProps = {
  invoiceTx: TxKey
  /** Called before more goods can be sold. */
  mayBuyMore: () => boolean
  onSync: () => void
}

/**
 * Used as `return refuse(...)`, so that a single statement both tells the reason and ends the
 * press.
 */
const refuse = (reason: TxKey) => showToast(translate(reason), null, 1500, "info")

/** The buttons that add lines, each with their number, and the one that updates the prices. */
export const DocumentButtons = observer(function DocumentButtons({
  invoiceTx,
  mayBuyMore,
  onSync,
}: DocumentButtonsProps) {
  const navigation = useNavigation()
  const { networkInfoStore, representativeStore, salesStore, visitStore } = useStores()
  const can = representativeStore.repData.permissions
  // A visit counts as running as long as the store has a visit id; null, undefined and an empty id
  // all mean that there is none.
  const isVisiting = Boolean(visitStore.currentVisitData.visitId)
  const { items, return_items } = salesStore.invoice

  // The credit check comes first and gets no toast here, as `mayBuyMore` makes the parent show the
  // reason. Without a visit, both permissions are needed: with `repCanCreateInvoice` but not
  // `repCanCreateInvoicesOutOfVisit`, the press ends at the second toast.
  const sell = () => {
    if (!mayBuyMore()) return
    if (!can.repCanCreateInvoice) return refuse("invoiceReturnScreen.repCanCreateInvoice")
    if (!can.repCanCreateInvoicesOutOfVisit && !isVisiting)
      return refuse("invoiceReturnScreen.repCanCreateInvoiceOutOfVisit")
    navigation.navigate("salesScreen", { route: "salesInvoice" })
  }
  // The same two permission checks as for a sale, but without `mayBuyMore`: a client who may not
  // buy more can still give goods back.
  const takeBack = () => {
    if (!can.repCanCreateReturnInvoice) return refuse("invoiceReturnScreen.repCanCreateReturnInvoice")
    if (!can.repCanCreateReturnOutOfVisit && !isVisiting)
      return refuse("invoiceReturnScreen.repCanCreateReturnInvoiceOutOfVisit")
    navigation.navigate("salesScreen", { route: "salesReturn" })
  }
  return (
    <View style={styles.row}>
      <Tile icon="cart" tx={invoiceTx} color={color.salesInvoice} count={items.length} onPress={sell} />
      <Tile
        icon="return-up-back"
        tx="invoiceReturnScreen.return"
        color={color.salesReturn}
        count={return_items.length}
        onPress={takeBack}
      />
      <Tile
        icon="cloud-download"
        tx="invoiceReturnScreen.sync"
        color={color.azureRadiance}
        disabled={!networkInfoStore.isConnected}
        onPress={onSync}
      />
    </View>
  )
})

type TileProps = {
  icon: string
  tx: TxKey
  color: string
  count?: number
  disabled?: boolean
  onPress: () => void
}

/**
 * A missing count and a count of 0 both leave the badge out. The `!!` matters, since React Native
 * fails on a bare 0 that is rendered outside a text element.
 */
const Tile = ({ icon, tx, color: tint, count, disabled, onPress }: TileProps) => (
  <Pressable
    role="button"
    disabled={disabled}
    onPress={onPress}
    style={({ pressed }) => [styles.tile, (pressed || disabled) && styles.faint]}
  >
    <View style={[styles.circle, { backgroundColor: tint }]}>
      <Icon name={icon} size={26} color={color.light} />
    </View>
    {!!count && (
      <View style={styles.badge}>
        <Text style={styles.count}>{count}</Text>
      </View>
    )}
    <Text tx={tx} numberOfLines={2} style={styles.label} />
  </Pressable>
)

const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 8 },
  tile: { flex: 1, alignItems: "center", gap: 6, paddingVertical: 8 },
  faint: { opacity: 0.5 },
  circle: { width: 56, height: 56, alignItems: "center", justifyContent: "center", borderRadius: 28 },
  badge: {
    position: "absolute",
    top: 2,
    start: "50%",
    marginStart: 12,
    minWidth: 24,
    height: 24,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 6,
    borderRadius: 12,
    borderWidth: 2,
    borderColor: color.light,
    backgroundColor: color.danger,
  },
  count: { fontFamily: typography.bold, fontSize: 12, lineHeight: 18, color: color.light },
  label: { fontFamily: typography.bold, fontSize: 14, textAlign: "center" },
})
