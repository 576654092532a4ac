import { memo, useState } from "react"
import { StyleSheet, View } from "react-native"
import Animated from "react-native-reanimated"
import { Icon } from "../../../../components/icon"
import { images } from "../../../../components/images"
import { Photo } from "../../../../components/photo"
import { Pressable } from "../../../../components/pressable"
import { Text } from "../../../../components/text"
import { translate } from "../../../../i18n"
import { color, typography } from "../../../../theme"
import { capitalize, leftToRight, renderName } from "../../../../utils"
import type { Product } from "../awsome-product"

type ProductItemProps = {
  product: Product
  /** Whether the picture is shown large. A tap on it changes that. */
  scale: boolean
  productPromotionsCount: number
  onPressPromotions: () => void
}

/** The product that is being added to the basket. */
export const ProductItem = memo(function ProductItem({
  product,
  scale,
  productPromotionsCount,
  onPressPromotions,
}: ProductItemProps) {
  const [isLarge, setIsLarge] = useState(scale)
  const { barcode, description, product_img } = product
  const name = capitalize(renderName(product.name, product.local_name))
  const size = isLarge ? 300 : 100
  return (
    <View style={isLarge ? styles.large : styles.small}>
      <View style={[styles.texts, isLarge && styles.centered]}>
        <View style={styles.name}>
          <Text role="heading" style={styles.nameText}>
            {name}
          </Text>
          {productPromotionsCount > 0 && (
            <Pressable
              role="button"
              aria-label={translate("salesOrderScreen.promotions")}
              onPress={onPressPromotions}
              style={styles.promotions}
            >
              <Icon type="MaterialCommunityIcons" name="playlist-star" size={28} color={color.text} />
              <View style={styles.badge}>
                <Text style={styles.count}>{productPromotionsCount}</Text>
              </View>
            </Pressable>
          )}
        </View>
        {!!description && (
          <Text numberOfLines={4} style={[styles.description, isLarge && styles.centeredText]}>
            {capitalize(description)}
          </Text>
        )}
      </View>
      <View style={styles.picture}>
        <Pressable role="button" aria-label={name} onPress={() => setIsLarge(!isLarge)}>
          <Animated.View
            style={[
              styles.frame,
              {
                width: size,
                height: size,
                transitionProperty: ["width", "height"],
                transitionDuration: 250,
                transitionTimingFunction: "ease-in",
              },
            ]}
          >
            <Photo
              address={product_img}
              placeholder={images.dummy}
              placeholderContentFit="cover"
              cachePolicy="disk"
              contentFit="cover"
              style={StyleSheet.absoluteFill}
            />
          </Animated.View>
        </Pressable>
        {!!barcode && (
          <Text style={styles.barcode}>
            {isLarge && translate("auditScreen.barcode")}
            {leftToRight(barcode)}
          </Text>
        )}
      </View>
    </View>
  )
})

const styles = StyleSheet.create({
  small: { flexDirection: "row", gap: 12 },
  large: { flexDirection: "column-reverse", alignItems: "center", gap: 12 },
  texts: { flexGrow: 1, flexShrink: 1, gap: 4 },
  centered: { alignItems: "center" },
  centeredText: { textAlign: "center" },
  name: { flexDirection: "row", alignItems: "center", gap: 8 },
  nameText: { flexShrink: 1, minWidth: 0, fontFamily: typography.bold, fontSize: 20, lineHeight: 28 },
  promotions: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
  badge: {
    position: "absolute",
    top: 2,
    end: 0,
    minWidth: 18,
    height: 18,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 9,
    backgroundColor: color.success,
  },
  count: { fontSize: 11, color: color.dark },
  description: { fontSize: 13, lineHeight: 19, color: color.palette.grey_600 },
  picture: { alignItems: "center", gap: 4 },
  frame: { overflow: "hidden", borderRadius: 10, backgroundColor: color.greyBackground },
  barcode: { fontSize: 11, color: color.palette.grey_600 },
})
