/*
 * Wraps a photo in a button and leaves it to the caller to open the large view. The photo fills
 * the tile, and the tile's size comes from `style`, which is applied last.
 */
import { type StyleProp, StyleSheet, type ViewStyle } from "react-native"
import { translate } from "../../i18n"
import { color } from "../../theme"
import { Photo } from "../photo"
import { Pressable } from "../pressable"

type PhotoTileProps = { address: string; onPress: () => void; style?: StyleProp<ViewStyle> }

/** A small photo that opens large. */
export const PhotoTile = ({ address, onPress, style }: PhotoTileProps) => (
  <Pressable
    role="button"
    aria-label={translate("camera.photo")}
    onPress={onPress}
    style={[styles.tile, style]}
  >
    <Photo address={address} style={styles.photo} />
  </Pressable>
)

/**
 * Without the hidden overflow, the photo's square corners would cover the rounded ones.
 */
const styles = StyleSheet.create({
  tile: { borderRadius: 8, overflow: "hidden", backgroundColor: color.lightGray },
  photo: { width: "100%", height: "100%" },
})
