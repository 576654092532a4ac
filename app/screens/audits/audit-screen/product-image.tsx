/*
 * Lays one product's picture, enlarged, over a dimmed full window, with a close mark in the corner
 * and the name along the bottom edge. No state is kept here: the window is open exactly while the
 * caller passes a product. Both the back action and a tap call closeModal, and the caller has to
 * clear the product there for the window to disappear.
 */
import { StyleSheet, View } from "react-native"
import { FullWindow } from "../../../components/full-window"
import { Icon } from "../../../components/icon"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color } from "../../../theme"
import { capitalize, renderName } from "../../../utils"

type ProductImageProps = {
  /**
   * Doubles as the open flag: when it is undefined, null is rendered and the window is not
   * mounted.
   */
  selectedProduct?: {
    readonly name: string | null
    readonly local_name?: string | null
    /**
     * When this is null or missing, Photo gets an empty address, and the name and close mark are
     * still drawn.
     */
    readonly product_img?: string | null
  }
  closeModal: () => void
}

/** The enlarged picture of a product. A tap anywhere closes it. */
export const ProductImage = ({ selectedProduct, closeModal }: ProductImageProps) =>
  selectedProduct ? (
    <FullWindow onBack={closeModal}>
      <Pressable
        role="button"
        aria-label={translate("common.close")}
        onPress={closeModal}
        style={styles.layer}
      >
        <View style={styles.box}>
          <Photo address={selectedProduct.product_img ?? ""} contentFit="contain" style={styles.picture} />
          <View style={styles.close}>
            <Icon type="MaterialIcons" name="cancel" size={32} color={color.dark} />
          </View>
          <Text numberOfLines={1} style={styles.name}>
            {capitalize(renderName(selectedProduct.name, selectedProduct.local_name))}
          </Text>
        </View>
      </Pressable>
    </FullWindow>
  ) : null

/**
 * The close mark is only an icon inside the one large Pressable, so it needs no handler of its
 * own. Its start and end offsets follow the writing direction.
 */
const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    alignItems: "center",
    justifyContent: "center",
    padding: 24,
    backgroundColor: "rgba(0, 0, 0, 0.7)",
  },
  box: { width: "100%", aspectRatio: 1, borderRadius: 12, overflow: "hidden", backgroundColor: color.light },
  picture: { flex: 1 },
  close: { position: "absolute", top: 8, end: 8, borderRadius: 16, backgroundColor: color.light },
  name: {
    position: "absolute",
    bottom: 0,
    start: 0,
    end: 0,
    padding: 12,
    color: color.light,
    fontWeight: "bold",
    backgroundColor: "rgba(0, 0, 0, 0.55)",
  },
})
