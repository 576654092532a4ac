/*
 * Shows one free item with its name, a stepper for the quantity, what is left, and a photo. The
 * quantity belongs to the parent: steps and typed numbers are capped at the limit and handed to
 * `assignQuantity`. Locally, the row keeps only the text being typed, which is shown in place of
 * the quantity until it is dropped.
 */
import { useState } from "react"
import { StyleSheet, View } from "react-native"
import { images } from "../../../components/images"
import { Photo } from "../../../components/photo"
import { QuantityStepper, quantityText } from "../../../components/quantity-stepper"
import { Text } from "../../../components/text"
import { isRTL } from "../../../i18n"
import type { FreeItem } from "../../../models/sales-store/promotions"
import { stepped } from "../../../sales/limits"
import { color, typography } from "../../../theme"
import { capitalize, isolated, isUnreadable, readNumber } from "../../../utils"

/** The names of the product and its variant. In Arabic, the local names are used if the product has one. */
const nameOf = ({
  product_name,
  product_local_name,
  variant_name,
  variant_local_name,
}: FreeItem["variant"]) =>
  (isRTL() && product_local_name
    ? [product_local_name, variant_local_name || variant_name]
    : [product_name, variant_name]
  )
    .map((name) => isolated(capitalize(name)))
    .join("- ")

type FreeItemRowProps = {
  item: FreeItem
  color: string
  assignQuantity: (qty: number) => void
  holdBack: () => () => void
}

/** A free item of a promotion. Its quantity can't exceed what is left of the promotion. */
export const FreeItemRow = ({ item, color: tint, assignQuantity, holdBack }: FreeItemRowProps) => {
  // `limit` is the highest quantity for this row, including what is already chosen. With a limit
  // of 5 and a quantity of 2, the row shows 3 as left.
  const { qty, limit, variant, variant_img } = item
  // Undefined means that the field shows the assigned quantity. The raw text is kept while typing,
  // so an unfinished number isn't reformatted under the person's fingers.
  const [typed, setTyped] = useState<string>()

  // With a limit of 5, "3" stays as typed and assigns 3, while "8" drops the text and assigns 5,
  // so the field shows 5. A negative number assigns 0.
  const _onQuantityChange = (text: string) => {
    const wished = readNumber(text)
    // Text that can't be read gives NaN, and NaN is never greater than the limit, so the text
    // stays for correction. The next line then leaves the quantity alone.
    setTyped(wished > limit ? undefined : text)
    if (!Number.isNaN(wished)) assignQuantity(Math.min(Math.max(wished, 0), limit))
  }
  return (
    <View style={styles.row}>
      <View style={styles.choice}>
        <Text numberOfLines={2} style={styles.name}>
          {nameOf(variant)}
        </Text>
        <View style={styles.quantity}>
          <QuantityStepper
            isNarrow
            onStep={(change) => {
              // Without this, text that is still in the field would hide the quantity that the
              // step has just changed.
              setTyped(undefined)
              // `stepped` isn't told the limit, so the result is capped here.
              assignQuantity(Math.min(stepped(qty, change), limit))
            }}
            canTakeAway={qty >= 1}
            canAdd={qty < limit}
            editable={qty < limit}
            maxLength={4}
            value={typed ?? quantityText(qty)}
            onChangeText={_onQuantityChange}
            onBlur={() => isUnreadable(typed) || setTyped(undefined)}
            holdBack={holdBack}
            color={tint}
          />
        </View>
      </View>
      <View style={styles.stock}>
        {limit > 0 ? (
          <View style={styles.left}>
            <Text tx="salesInvoiceVariantsScreen.availableStock" style={styles.stockText} />
            <Text style={styles.stockText}>{quantityText(limit - qty)}</Text>
          </View>
        ) : (
          <Text tx="salesInvoiceVariantsScreen.outOfStock" style={styles.stockText} />
        )}
        <Photo
          address={variant_img}
          placeholder={images.dummy}
          placeholderContentFit="cover"
          cachePolicy="disk"
          contentFit="cover"
          style={styles.photo}
        />
      </View>
    </View>
  )
}

/**
 * The two columns take 60% and 37% of the width inside the padding; the remaining 3% becomes the
 * gap between them.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    height: 130,
    paddingHorizontal: 16,
  },
  choice: { width: "60%", gap: 8 },
  name: { fontFamily: typography.bold, fontSize: 15, lineHeight: 21 },
  quantity: { alignSelf: "flex-start" },
  stock: { width: "37%", alignItems: "center", gap: 6 },
  left: { flexDirection: "row", gap: 4 },
  stockText: { fontSize: 12, color: color.palette.MainDarkerGray },
  photo: { width: 80, height: 80, borderRadius: 10, backgroundColor: color.greyBackground },
})
