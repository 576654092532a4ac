import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from "react-native"
import type { TxKey } from "../../i18n"
import { color, typography } from "../../theme"
import { Text } from "../text"

type MainButtonProps = { tx: TxKey; onPress: () => unknown; style?: StyleProp<ViewStyle> }

/** The one thing to do where something is in the way. */
export const MainButton = ({ tx, onPress, style }: MainButtonProps) => (
  <Pressable role="button" onPress={() => void onPress()} style={[styles.button, style]}>
    <Text tx={tx} style={styles.text} />
  </Pressable>
)

const styles = StyleSheet.create({
  button: {
    justifyContent: "center",
    minHeight: 48,
    paddingHorizontal: 24,
    borderRadius: 8,
    backgroundColor: color.darkPurple,
  },
  text: { fontFamily: typography.bold, fontSize: 16, color: color.primaryWhite, textAlign: "center" },
})
