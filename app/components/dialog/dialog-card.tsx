import { Image } from "expo-image"
import { StyleSheet, View, type ViewProps } from "react-native"
import { color } from "../../theme"
import { images } from "../images"

type DialogCardProps = ViewProps & {
  /** Whether the application's logo stands on the upper edge. */
  hasLogo?: boolean
}

/** The white card of most dialogs. */
export const DialogCard = ({ hasLogo, style, children, ...rest }: DialogCardProps) => (
  <View {...rest} style={[styles.card, hasLogo && styles.withLogo, style]}>
    {hasLogo && <Image source={images.logo} contentFit="contain" style={styles.logo} />}
    {children}
  </View>
)

const logoSize = 50

const styles = StyleSheet.create({
  card: {
    gap: 16,
    width: "85%",
    maxWidth: 420,
    padding: 20,
    borderRadius: 12,
    backgroundColor: color.light,
  },
  withLogo: { alignItems: "center", paddingTop: logoSize / 2 + 16 },
  logo: {
    position: "absolute",
    top: -logoSize / 2,
    width: logoSize,
    height: logoSize,
    borderRadius: logoSize / 2,
    backgroundColor: color.light,
  },
})
