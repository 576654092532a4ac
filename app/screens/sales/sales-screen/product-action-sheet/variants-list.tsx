import { memo } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { Icon } from "../../../../components/icon"
import { Pressable } from "../../../../components/pressable"
import { RadioButton } from "../../../../components/radio-button"
import { Text, TextInput } from "../../../../components/text"
import { translate } from "../../../../i18n"
import type { BasketLine } from "../../../../sales/line"
import { color, typography } from "../../../../theme"
import { capitalize, currencyFormat, renderName } from "../../../../utils"
import type { PriceEdit } from "./use-working-line"

type VariantsListProps = {
  variants: readonly BasketLine[]
  selectedVariantId: string | undefined
  updateSelectedVariant: (lineId: string | undefined) => void
  repCanEditProductPrice: boolean
  priceEdit: PriceEdit | undefined
  setPriceEdit: (edit: PriceEdit | undefined) => void
  /** Stores the typed price. */
  endPriceEdit: () => void
  /** Removes the representative's own price. */
  restorePrice: (line: BasketLine) => void
  currency: string
  color: string
}

/** One row for each variant, with its price. */
export const VariantsList = memo(function VariantsList({
  variants,
  selectedVariantId,
  updateSelectedVariant,
  color: tint,
  ...prices
}: VariantsListProps) {
  if (variants.length === 0) {
    return (
      <View style={styles.updating}>
        <ActivityIndicator size="small" color={tint} />
        <Text>{`${translate("loginScreen.update")}...`}</Text>
      </View>
    )
  }
  return variants.map((line) => {
    const name = capitalize(renderName(line.variant.name ?? "", line.variant.local_name?.trim()))
    return (
      <View key={line._id} style={styles.row}>
        <Text numberOfLines={2} style={styles.name}>
          {name}
        </Text>
        <Price line={line} color={tint} {...prices} />
        <RadioButton
          selected={line._id === selectedVariantId}
          color={tint}
          label={name}
          onPressIn={() => updateSelectedVariant(line._id)}
          style={styles.mark}
        />
      </View>
    )
  })
})

type PriceProps = Omit<VariantsListProps, "variants" | "selectedVariantId" | "updateSelectedVariant"> & {
  line: BasketLine
}

/** The price of one unit of the line. A typed price is for one piece. */
const Price = ({
  line,
  repCanEditProductPrice,
  priceEdit,
  setPriceEdit,
  endPriceEdit,
  restorePrice,
  currency,
  color: tint,
}: PriceProps) => {
  const { factor } = line.measureunit
  const hasOwnPrice = typeof line.overwritePrice === "number"
  const shown = currencyFormat((hasOwnPrice ? Number(line.overwritePrice) : line.price) * factor, currency)
  const isEdited = priceEdit?.lineId === line._id
  if (!repCanEditProductPrice) return <Text style={styles.price}>{shown}</Text>
  return (
    <>
      {hasOwnPrice && !isEdited && (
        <PriceButton icon="restore" label="defaultPrice" color={tint} onPress={() => restorePrice(line)} />
      )}
      {isEdited ? (
        <View>
          <TextInput
            autoFocus
            aria-label={translate("salesOrderVariantsScreen.unitPiecePrice")}
            placeholder={currencyFormat(line.price, currency)}
            placeholderTextColor={color.palette.grey_500}
            selectionColor={tint}
            inputMode="decimal"
            onChangeText={(text) => setPriceEdit({ lineId: line._id, text })}
            onBlur={endPriceEdit}
            style={[styles.price, styles.input, { borderColor: tint }]}
          />
          {factor !== 1 && <Text tx="salesOrderVariantsScreen.unitPiecePrice" style={styles.perPiece} />}
        </View>
      ) : (
        <>
          <PriceButton
            icon="pencil"
            label="editPrice"
            color={tint}
            onPress={() => setPriceEdit({ lineId: line._id, text: "" })}
          />
          <Text style={styles.price}>{shown}</Text>
        </>
      )}
    </>
  )
}

type PriceButtonProps = {
  icon: string
  label: "editPrice" | "defaultPrice"
  color: string
  onPress: () => void
}

const PriceButton = ({ icon, label, color: tint, onPress }: PriceButtonProps) => (
  <Pressable
    role="button"
    aria-label={translate(`salesOrderVariantsScreen.${label}`)}
    onPress={onPress}
    style={styles.button}
  >
    <Icon type="MaterialCommunityIcons" name={icon} size={20} color={tint} />
  </Pressable>
)

const styles = StyleSheet.create({
  updating: { flexDirection: "row", alignItems: "center", gap: 8, minHeight: 48 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    minHeight: 52,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  name: { flex: 1, fontSize: 15, lineHeight: 21 },
  price: { fontFamily: typography.primary, fontSize: 14, color: color.palette.MainDarkerGray },
  input: {
    width: 120,
    height: 40,
    paddingHorizontal: 8,
    paddingVertical: 0,
    borderWidth: 1,
    borderRadius: 6,
  },
  perPiece: { fontSize: 11, color: color.palette.grey_600 },
  button: { width: 40, height: 44, alignItems: "center", justifyContent: "center" },
  mark: { width: 52, height: 52 },
})
