/*
 * Draws one product as a row that acts as a single switch. It keeps no state of its own: a press
 * sends the product's id and the wanted value to the handler, and the mark moves only when a
 * changed product comes back through the props.
 */
import { memo } from "react"
import { StyleSheet, View } from "react-native"
import { Pressable } from "../../../components/pressable"
import { SwitchMark } from "../../../components/switch-mark"
import { Text } from "../../../components/text"
import type { RootStore } from "../../../models"
import { color } from "../../../theme"
import { ProductPicture } from "../product-picture"

type Product = RootStore["storeCheckStore"]["availableProducts"][number]

type MSLProductsItemProps = {
  /**
   * Compared by reference by memo, so the row is redrawn for a new object, not for a change inside
   * the same one.
   */
  avilableProduct: Product
  /** The product's name in the language of the application. */
  name: string
  /**
   * Gets the new value, not the current one.
   */
  _toggleAvilableProduct: (created_id: string, isAvailable: boolean) => void
}

/** A product that should be on the shelf. A press anywhere on the row changes whether it is. */
export const MSLProductsItem = memo(function MSLProductsItem({
  avilableProduct,
  name,
  _toggleAvilableProduct,
}: MSLProductsItemProps) {
  const { created_id, product_img, is_available } = avilableProduct
  // Null and undefined count as unavailable. For a product not answered yet, the row shows
  // "unavailable" and its first press therefore sends true.
  const isAvailable = is_available === true
  return (
    <Pressable
      role="switch"
      aria-checked={isAvailable}
      aria-label={name}
      onPress={() => _toggleAvilableProduct(created_id, !isAvailable)}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <ProductPicture name={name} address={product_img} size={size} style={styles.picture} />
      <Text numberOfLines={3} style={styles.name}>
        {name}
      </Text>
      <View style={styles.answer}>
        <SwitchMark isOn={isAvailable} tint="#2ecc71" />
        <Text
          tx={isAvailable ? "storeCheckScreen.available" : "storeCheckScreen.unavailable"}
          style={styles.state}
        />
      </View>
    </Pressable>
  )
})

/**
 * Also sets the rounding: a radius of 65 / 2 = 32.5 makes the picture a circle.
 */
const size = 65

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingVertical: 10,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  pressed: { backgroundColor: color.greyBackground },
  picture: { borderRadius: size / 2 },
  name: { flex: 1, fontSize: 15, lineHeight: 21 },
  answer: { minWidth: 72, alignItems: "center", gap: 4 },
  state: { fontSize: 12, color: color.grey_600 },
})
