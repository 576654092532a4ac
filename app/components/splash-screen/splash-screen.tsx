import { ActivityIndicator, Dimensions, StyleSheet, View } from "react-native"
import { color } from "../../theme"

const { width, height } = Dimensions.get("screen")

/** Shows until there is something to see. */
export const SplashScreen = () => (
  <View style={styles.screen}>
    <ActivityIndicator size="large" color={color.light} />
  </View>
)

const styles = StyleSheet.create({
  screen: { width, height, alignItems: "center", justifyContent: "center", backgroundColor: color.blackDark },
})
