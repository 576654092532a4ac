import { ActivityIndicator, Dimensions, StyleSheet, View } from "react-native"
import { color, palette } from "../../theme"

const { width, height } = Dimensions.get("screen")

/** Shown until the first screen can be rendered. */
export const SplashScreen = () => (
  <View style={styles.screen}>
    <ActivityIndicator size="large" color={color.light} />
  </View>
)

const styles = StyleSheet.create({
  // The colour of the sign-in screen, and of the phone's own launch screen.
  screen: {
    width,
    height,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: palette.eminence,
  },
})
