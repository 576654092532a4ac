import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import type { RootStore } from "../../../models"
import { color } from "../../../theme"
import { renderName } from "../../../utils"

type ProductCardProps = {
  product: RootStore["mediaStore"]["assignedProducts"][number]
  isSelected: boolean
  onPress: () => void
}

export const ProductCard = ({ product, isSelected, onPress }: ProductCardProps) => (
  <Pressable
    role="tab"
    aria-selected={isSelected}
    onPress={onPress}
    style={[styles.card, isSelected && styles.selected]}
  >
    {product.product_img ? (
      <Photo address={product.product_img} style={styles.picture} />
    ) : (
      <View style={[styles.picture, styles.badge]}>
        <Icon type="Feather" name="package" size={28} color={color.palette.grey_600} />
      </View>
    )}
    <Text numberOfLines={1} style={[styles.name, isSelected && styles.light]}>
      {renderName(product.name ?? "", product.local_name)}
    </Text>
    <Text style={[styles.count, isSelected && styles.light]}>
      {`${translate("assignefProductsMedia.items")}${product.assigned_media.length}`}
    </Text>
  </Pressable>
)

const styles = StyleSheet.create({
  card: {
    width: 150,
    alignItems: "center",
    gap: 4,
    padding: 12,
    borderWidth: 1,
    borderRadius: 10,
    borderColor: color.line,
  },
  selected: { borderColor: color.darkPurple, backgroundColor: color.darkPurple },
  picture: { width: 64, height: 64, borderRadius: 32, backgroundColor: color.lightGray },
  badge: { alignItems: "center", justifyContent: "center" },
  name: { fontSize: 14, fontWeight: "bold" },
  count: { fontSize: 12 },
  light: { color: color.light },
})
