import { ActivityIndicator, Dimensions, StyleSheet, View } from "react-native"
import { color, palette } from "../../theme"

const { width, height } = Dimensions.get("screen")

/** Shows until there is something to see. */
export const SplashScreen = () => (
  <View style={styles.screen}>
    <ActivityIndicator size="large" color={color.light} />
  </View>
)

const styles = StyleSheet.create({
  // As the sign-in, and as the phone's own picture before it.
  screen: {
    width,
    height,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: palette.eminence,
  },
})
