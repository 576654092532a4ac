/*
 * Renders one pressable line of a product list: the name, an optional text below it and the
 * picture beside them. It holds no state, and what a press does is left to the caller.
 */
import { StyleSheet, View } from "react-native"
import { images } from "../../../components/images"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { color } from "../../../theme"
import { capitalize } from "../../../utils"

type ProductRowProps = {
  name: string | null
  /**
   * Null and an empty string both reach Photo as undefined, next to a placeholder image.
   */
  image?: string | null
  /**
   * Null, undefined and an empty string leave the second line out. The double negation keeps an
   * empty string from becoming a direct child of the View, since strings belong inside Text.
   */
  text?: string | null
  onPress: () => void
}

/** A product with a text about it. */
export const ProductRow = ({ name, image, text, onPress }: ProductRowProps) => (
  <Pressable role="button" onPress={onPress} style={({ pressed }) => [styles.row, pressed && styles.pressed]}>
    <View style={styles.texts}>
      <Text numberOfLines={1} style={styles.name}>
        {capitalize(name ?? "")}
      </Text>
      {!!text && (
        <Text numberOfLines={5} style={styles.text}>
          {text}
        </Text>
      )}
    </View>
    <Photo address={image || undefined} placeholder={images.dummy} style={styles.picture} />
  </Pressable>
)

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 84,
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
    backgroundColor: color.background,
  },
  pressed: { backgroundColor: color.greyBackground },
  texts: { flex: 1, gap: 4 },
  name: { fontSize: 16, fontWeight: "bold" },
  text: { fontSize: 14, color: color.grey_600 },
  picture: { width: 60, height: 60, borderRadius: 8, backgroundColor: color.lightGray },
})
