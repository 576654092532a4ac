import { memo, type ReactNode } from "react"
import { ActivityIndicator, Pressable, StyleSheet, View } from "react-native"
import { Icon } from "../../../../components/icon"
import { Text, TextInput } from "../../../../components/text"
import { translate } from "../../../../i18n"
import { isOneMoreInVan, unitsInVan } from "../../../../sales/limits"
import type { BasketLine } from "../../../../sales/line"
import { color, typography } from "../../../../theme"
import type { FetchedStock } from "./use-warehouse-stock"

/** To the nearest thousandth, without zeros at the end. */
const shortened = (quantity: number) => `${Number(quantity.toFixed(3))}`

type QuantityControlProps = {
  line: BasketLine
  /** The line is sold out of the van, which can't give more than it has. */
  isFromVan: boolean
  /** The line is ordered from the main warehouse, whose stock can be asked for. */
  isOrdered: boolean
  repCanReadStock: boolean
  stock: FetchedStock
  getProductInventoryByVariant: () => void
  updateVariantQuantity: (change: number) => void
  /** What is being written in place of the quantity. */
  currentQuantity: string | undefined
  setCurrentQuantity: (text: string) => void
  /** Takes over what was written. */
  assignVariantQuantity: () => void
  color: string
}

/** How many, and of how many. */
export const QuantityControl = memo(function QuantityControl({
  line,
  isFromVan,
  isOrdered,
  repCanReadStock,
  stock,
  getProductInventoryByVariant,
  updateVariantQuantity,
  currentQuantity,
  setCurrentQuantity,
  assignVariantQuantity,
  color: tint,
}: QuantityControlProps) {
  const { qty, measureunit, stocks } = line
  const inVan = unitsInVan(line)
  const isOneMore = !isFromVan || isOneMoreInVan(line)
  const isNothingLeft = isFromVan && !isOneMore && qty <= 1 && inVan <= 0
  return (
    <View style={styles.control}>
      <View style={styles.heading}>
        <Text tx="salesOrderScreen.howMany" style={styles.question} />
        {repCanReadStock && isFromVan && (
          <Text style={styles.stock}>
            {translate("salesInvoiceVariantsScreen.availableStock")} {inVan}
          </Text>
        )}
        {repCanReadStock && isOrdered && (
          <WarehouseStock
            stock={stock}
            factor={measureunit.factor}
            color={tint}
            onAsk={getProductInventoryByVariant}
          />
        )}
      </View>
      <View style={styles.buttons}>
        <Step icon="minus" isOff={qty <= 1} color={tint} onPress={() => updateVariantQuantity(-1)} />
        <TextInput
          aria-label={translate("SalesTransferScreen.quantity")}
          inputMode={isFromVan ? "numeric" : "decimal"}
          maxLength={10}
          selectTextOnFocus
          editable={!isFromVan || (stocks ?? 0) > 0}
          value={currentQuantity ?? (isNothingLeft ? "0" : shortened(qty))}
          onChangeText={setCurrentQuantity}
          onBlur={assignVariantQuantity}
          selectionColor={tint}
          style={styles.quantity}
        />
        <Step icon="plus" isOff={!isOneMore} color={tint} onPress={() => updateVariantQuantity(1)} />
      </View>
    </View>
  )
})

type WarehouseStockProps = { stock: FetchedStock; factor: number; color: string; onAsk: () => void }

const WarehouseStock = ({ stock, factor, color: tint, onAsk }: WarehouseStockProps): ReactNode => {
  if (stock === "asking") return <ActivityIndicator size="small" color={tint} />
  if (stock && stock.qty === undefined) return <Text tx="common.N/A" style={styles.stock} />
  if (stock) {
    return (
      <Text style={styles.stock}>
        {translate("salesInvoiceVariantsScreen.availableStock")} {shortened((stock.qty ?? 0) / factor)}
      </Text>
    )
  }
  return (
    <Pressable role="button" onPress={onAsk} hitSlop={8} style={styles.ask}>
      <Text tx="salesOrderScreen.showStock" style={[styles.stock, { color: tint }]} />
      <Icon name="chevron-forward" size={18} color={tint} />
    </Pressable>
  )
}

type StepProps = { icon: "minus" | "plus"; isOff: boolean; color: string; onPress: () => void }

const Step = ({ icon, isOff, color: tint, onPress }: StepProps) => (
  <Pressable
    role="button"
    aria-label={icon === "plus" ? "+" : "−"}
    disabled={isOff}
    onPress={onPress}
    style={({ pressed }) => [styles.step, pressed && styles.pressed]}
  >
    <Icon
      type="MaterialCommunityIcons"
      name={`${icon}-circle`}
      size={40}
      color={isOff ? color.disabled : tint}
    />
  </Pressable>
)

const styles = StyleSheet.create({
  control: { gap: 4 },
  heading: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", minHeight: 28 },
  question: { fontFamily: typography.bold, fontSize: 16 },
  stock: { fontSize: 14, color: color.palette.MainDarkerGray },
  ask: { flexDirection: "row", alignItems: "center", minHeight: 28 },
  buttons: { flexDirection: "row", alignItems: "center", justifyContent: "center", gap: 12 },
  step: { width: 56, height: 48, alignItems: "center", justifyContent: "center" },
  pressed: { opacity: 0.6 },
  quantity: {
    width: 120,
    height: 44,
    paddingVertical: 0,
    borderRadius: 8,
    backgroundColor: color.greyBackground,
    fontFamily: typography.bold,
    fontSize: 20,
    textAlign: "center",
  },
})
