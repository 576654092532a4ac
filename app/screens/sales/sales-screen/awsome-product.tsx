import { memo } from "react"
import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { images } from "../../../components/images"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { quantityText } from "../../../components/quantity-stepper"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import type { RootStore } from "../../../models"
import { color, typography } from "../../../theme"
import { capitalize, inReadingDirection, isolated, renderName, showToast } from "../../../utils"

export type Product = RootStore["salesStore"]["products"][number]["data"][number]

type AwsomeProductProps = {
  product: Product
  /** Whether the product isn't for sale in the present document. */
  isFrozen: boolean
  /** How much of the product is in the basket, in base units. */
  howMany: number
  color: string
  /** `scale` means that the picture was pressed: then it is shown large. */
  _onProductSelected: (product: Product, scale: boolean) => void
}

/** A product of the catalogue, with how much of it is in the basket. */
export const AwsomeProduct = memo(function AwsomeProduct({
  product,
  isFrozen,
  howMany,
  color: tint,
  _onProductSelected,
}: AwsomeProductProps) {
  const name = capitalize(renderName(product.name, product.local_name))
  const select = (scale: boolean) => () => {
    if (isFrozen) showToast(translate("salesOrderScreen.productIsFrozen"), null, 1000, "info")
    else _onProductSelected(product, scale)
  }
  return (
    <View style={styles.row}>
      {howMany > 0 && <View style={[styles.marker, { backgroundColor: tint }]} />}
      <Pressable role="button" onPress={select(false)} style={styles.texts}>
        <Text numberOfLines={2} style={[styles.name, isFrozen && styles.frozen]}>
          {howMany > 0 && (
            <Text style={[styles.name, { color: tint }]}>
              {inReadingDirection(`x${quantityText(howMany)} `)}
            </Text>
          )}
          {howMany > 0 ? isolated(name) : name}
          {isFrozen && "  "}
          {isFrozen && <Icon type="MaterialCommunityIcons" name="lock" size={16} color={tint} />}
        </Text>
        {!!product.description && (
          <Text numberOfLines={3} style={styles.description}>
            {product.description}
          </Text>
        )}
      </Pressable>
      <Pressable role="button" aria-label={name} onPress={select(true)} style={styles.picture}>
        <Photo
          address={product.product_img}
          placeholder={images.dummy}
          placeholderContentFit="cover"
          cachePolicy="disk"
          contentFit="cover"
          style={styles.photo}
        />
      </Pressable>
    </View>
  )
})

const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: "row", alignItems: "center", overflow: "hidden" },
  // Most of the mark lies outside the row: only its rounded end shows.
  marker: { position: "absolute", start: -34, width: 40, height: 40, borderRadius: 10 },
  texts: { flex: 1, justifyContent: "center", height: "100%", paddingStart: 16 },
  name: { fontFamily: typography.primary, fontSize: 16, lineHeight: 22 },
  frozen: { color: color.grayChateau },
  description: { fontSize: 12, lineHeight: 17, color: color.palette.grey_500 },
  picture: { alignItems: "center", justifyContent: "center", width: 100, height: 100 },
  photo: { width: 80, height: 80, borderRadius: 10, backgroundColor: color.greyBackground },
})
