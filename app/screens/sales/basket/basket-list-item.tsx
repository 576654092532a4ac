import { memo, useMemo, useState } from "react"
import { StyleSheet, View } from "react-native"
import { useNavigation } from "../../../components/navigating"
import { Pressable } from "../../../components/pressable"
import { QuantityStepper, quantityText } from "../../../components/quantity-stepper"
import { Swiper } from "../../../components/swiper"
import { Text } from "../../../components/text"
import { useStores } from "../../../models"
import { canAddUnits, unitsBeyond } from "../../../sales/limits"
import type { BasketLine } from "../../../sales/line"
import { color, typography } from "../../../theme"
import {
  capitalize,
  confirmed,
  currencyFormat,
  isUnreadable,
  readNumber,
  renderName,
  signed,
} from "../../../utils"
import type { BasketEdits } from "./use-basket-edits"

type BasketListItemProps = {
  item: BasketLine
  /** The index of the line among the shown ones. */
  index: number
  /** The colour of the document that is being made. */
  color: string
  currency?: string
  /** Whether the goods come from the van, which can't give more than it has. */
  isFromVan: boolean
  repCanReadStock: boolean
  edits: BasketEdits
  holdBack: () => () => void
}

const shown = [
  "variant",
  "measureunit",
  "qty",
  "price",
  "discounted_price",
  "line_total",
  "stocks",
  "notes",
] as const
/** Each change copies all lines. A line is drawn again only if a shown field differs. */
const isShownAlike = (
  { item, ...rest }: BasketListItemProps,
  { item: next, ...nextRest }: BasketListItemProps,
) =>
  shown.every((field) => item[field] === next[field]) &&
  item.promotions?.highlight === next.promotions?.highlight &&
  Object.entries(rest).every(([name, value]) => Reflect.get(nextRest, name) === value)

/** A line of the basket, with its price, quantity and possible promotions. */
export const BasketListItem = memo(function BasketListItem({
  item,
  index,
  color: tint,
  currency,
  isFromVan,
  repCanReadStock,
  edits,
  holdBack,
}: BasketListItemProps) {
  const navigation = useNavigation()
  const { measureunit, qty, price, discounted_price, notes, promotions } = item
  const { salesStore } = useStores()
  const variant = useMemo(() => salesStore.withLocalNames(item.variant), [salesStore, item.variant])
  const [typed, setTyped] = useState<string>()
  const left = unitsBeyond(item, isFromVan)
  const wished = readNumber(typed ?? "")

  const step = async (change: 1 | -1) => {
    // A typed quantity counts first, and 0 as 1. A line with less than one unit is deleted.
    const current = wished <= 0 ? 1 : wished || qty
    const isDeleted = current + change < 1
    const edit = edits.updateVariantQty(index, change, isDeleted)
    if (isDeleted && !(await confirmed({ titleTx: "common.areYouSure" }))) return
    setTyped(undefined)
    edit()
  }

  return (
    <Swiper showMe onPress={() => edits.deleteBasketLine(index)}>
      <View style={styles.line}>
        <View style={styles.row}>
          <Text style={styles.name}>
            {capitalize(renderName(variant.product_name ?? "", variant.product_local_name))}
          </Text>
          {price !== discounted_price && (
            <Text style={styles.formerPrice}>{currencyFormat(price * measureunit.factor, currency)}</Text>
          )}
        </View>
        <View style={styles.row}>
          <Text numberOfLines={2} style={styles.variant}>
            {`${renderName(variant.variant_name ?? "", variant.variant_local_name)}-${measureunit.name}`}
          </Text>
          <Text style={styles.price}>{currencyFormat(discounted_price * measureunit.factor, currency)}</Text>
        </View>
        <View style={styles.row}>
          <QuantityStepper
            isNarrow
            onStep={step}
            canTakeAway
            canAdd={left >= 1}
            editable={left > 0}
            isRefused={wished <= 0 || (wished > qty && !canAddUnits(item, wished, isFromVan))}
            maxLength={7}
            value={typed ?? quantityText(qty || 1)}
            placeholder={`${qty}`}
            onChangeText={(text) => {
              setTyped(text)
              edits.type({ index, text })
            }}
            onBlur={() => {
              if (!isUnreadable(typed)) setTyped(undefined)
              edits.endTyping()
            }}
            holdBack={holdBack}
            color={tint}
          />
          <Text style={styles.total}>{currencyFormat(item.line_total, currency)}</Text>
        </View>
        {(promotions?.highlight || !!notes?.length) && (
          <View style={styles.hints}>
            {promotions?.highlight && <Text tx="salesOrderScreen.promotionalItem" style={styles.highlight} />}
            {!!notes?.length && (
              <Pressable
                role="link"
                hitSlop={8}
                onPress={() => navigation.navigate("promotionList", { screenColor: tint, promotions: notes })}
                style={({ pressed }) => [styles.offer, pressed && styles.pressed]}
              >
                <Text tx="invoiceReturnScreen.promoAvailable" style={styles.offerText} />
              </Pressable>
            )}
          </View>
        )}
        {isFromVan && repCanReadStock && (
          <View style={styles.stock}>
            <Text tx="salesInvoiceVariantsScreen.availableStock" style={styles.stockText} />
            <Text style={styles.stockText}>{signed(left)}</Text>
          </View>
        )}
      </View>
    </Swiper>
  )
}, isShownAlike)

const styles = StyleSheet.create({
  line: { gap: 4, paddingHorizontal: 16, paddingVertical: 12, backgroundColor: color.background },
  row: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: 12 },
  // In a browser, a long name without blanks would otherwise push everything else out of its row.
  name: { flex: 1, minWidth: 0, fontFamily: typography.bold, fontSize: 16, lineHeight: 23 },
  formerPrice: { fontSize: 13, color: color.grey_600, textDecorationLine: "line-through" },
  variant: { flex: 1, minWidth: 0, fontSize: 14, lineHeight: 20, color: color.palette.MainDarkerGray },
  price: { fontSize: 14 },
  total: { fontFamily: typography.bold, fontSize: 16 },
  hints: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 12 },
  highlight: { fontFamily: typography.bold, fontSize: 12, color: color.palette.MainDarkerGray },
  offer: {
    justifyContent: "center",
    minHeight: 32,
    paddingHorizontal: 14,
    borderRadius: 16,
    backgroundColor: color.success,
  },
  pressed: { opacity: 0.6 },
  offerText: { fontFamily: typography.bold, fontSize: 12, color: color.dark },
  stock: { flexDirection: "row", gap: 4 },
  stockText: { fontSize: 13, color: color.palette.MainDarkerGray },
})
