import { memo, type ReactNode } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { Icon } from "../../../../components/icon"
import { Pressable } from "../../../../components/pressable"
import { QuantityStepper, quantityText } from "../../../../components/quantity-stepper"
import { Text } from "../../../../components/text"
import { translate } from "../../../../i18n"
import { isOneMoreInVan } from "../../../../sales/limits"
import type { BasketLine } from "../../../../sales/line"
import { color, typography } from "../../../../theme"
import { readNumber, signed } from "../../../../utils"
import type { FetchedStock } from "./use-warehouse-stock"

type QuantityControlProps = {
  line: BasketLine
  /** Whether the line is sold from the van, which can't give more than it has. */
  isFromVan: boolean
  /** How many units the van has left. */
  inVan: number
  /** Whether only whole units can be typed. */
  isWhole: boolean
  /** Whether the van has less than is being typed. */
  isTooMuch: boolean
  /** Whether the line is ordered from the main warehouse, whose stock can be requested. */
  isOrdered: boolean
  repCanReadStock: boolean
  stock: FetchedStock
  getProductInventoryByVariant: () => void
  updateVariantQuantity: (change: number) => void
  /** The text that is being typed as the quantity. */
  currentQuantity: string | undefined
  setCurrentQuantity: (text: string) => void
  /** Stores the typed quantity. */
  assignVariantQuantity: () => void
  color: string
}

/** The quantity of a line, with its unit. */
export const QuantityControl = memo(function QuantityControl({
  line,
  isFromVan,
  inVan,
  isWhole,
  isTooMuch,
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
  const isOneMore = !isFromVan || isOneMoreInVan(line)
  const isNothingLeft = isFromVan && !isOneMore && qty <= 1 && inVan <= 0
  return (
    <View style={styles.control}>
      <View style={styles.heading}>
        <Text tx="salesOrderScreen.howMany" style={styles.question} />
        {repCanReadStock && isFromVan && (
          <Text style={styles.stock}>
            {translate("salesInvoiceVariantsScreen.availableStock")} {signed(inVan)}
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
      <QuantityStepper
        onStep={updateVariantQuantity}
        // A typed quantity counts at once, without a blur.
        canTakeAway={(readNumber(currentQuantity ?? "") || qty) > 1}
        canAdd={isOneMore}
        isRefused={isTooMuch}
        inputMode={isWhole ? "numeric" : "decimal"}
        editable={!isFromVan || (stocks ?? 0) > 0}
        value={currentQuantity ?? (isNothingLeft ? "0" : quantityText(qty))}
        onChangeText={setCurrentQuantity}
        onBlur={assignVariantQuantity}
        color={tint}
      />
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
        {translate("salesInvoiceVariantsScreen.availableStock")}{" "}
        {signed(quantityText((stock.qty ?? 0) / factor))}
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

const styles = StyleSheet.create({
  control: { gap: 4 },
  heading: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", minHeight: 28 },
  question: { fontFamily: typography.bold, fontSize: 16 },
  stock: { fontSize: 14, color: color.palette.MainDarkerGray },
  ask: { flexDirection: "row", alignItems: "center", minHeight: 28 },
})
