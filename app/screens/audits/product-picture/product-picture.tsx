/*
 * Draws a square product picture with rounded corners: the photo when there is an address, and
 * otherwise the first letter of the name on a tint derived from that name.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native"
import { inkOn } from "../../../components/button"
import { avatarColorOf } from "../../../components/client-avatar"
import { Photo } from "../../../components/photo"
import { Text } from "../../../components/text"
import { color } from "../../../theme"

type ProductPictureProps = {
  /** The product's name. Its first letter replaces a missing picture. */
  name?: string | null
  address?: string | null
  size?: number
  style?: StyleProp<ViewStyle>
}

/** The picture of a product in a list. */
export const ProductPicture = ({ name, address, size = 60, style }: ProductPictureProps) => {
  // An empty address counts as none, just as null does. The letter's ink is computed from this
  // same tint. Spreading the name splits it by code points, so a first character made of a
  // surrogate pair stays whole.
  const tint = address ? color.lightGray : avatarColorOf(name ?? "")
  return (
    <View style={[styles.frame, { width: size, height: size, backgroundColor: tint }, style]}>
      {address ? (
        <Photo address={address} style={StyleSheet.absoluteFill} />
      ) : (
        <Text style={[styles.letter, { color: inkOn(tint) }]}>
          {[...(name ?? "")][0]?.toLocaleUpperCase()}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { alignItems: "center", justifyContent: "center", borderRadius: 8, overflow: "hidden" },
  letter: { fontSize: 26, fontWeight: "bold" },
})
