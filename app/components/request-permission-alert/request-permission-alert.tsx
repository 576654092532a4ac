/*
 * Draws a message with a button to deny and one to allow, or nothing while `isVisible` is false.
 * It keeps no state: a press only calls the caller's handler, and the layer stays until the caller
 * passes a false `isVisible`.
 */
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { color } from "../../theme"
import { BlockUiOverlay } from "../block-ui-overlay"
import { Button } from "../button"
import { Icon } from "../icon"
import { Text } from "../text"

type RequestPermissionAlertProps = {
  isVisible: boolean
  message: string
  allowMessage: string
  denyMessage: string
  handleAllow: () => void
  handleDeny: () => void
}

/** Covers a screen that can't work without a permission, and asks for it. */
export const RequestPermissionAlert = ({
  isVisible,
  message,
  allowMessage,
  denyMessage,
  handleAllow,
  handleDeny,
}: RequestPermissionAlertProps) => {
  // Stands before the early return because React needs the same hooks in each render, also in
  // those that draw nothing.
  const { bottom } = useSafeAreaInsets()
  if (!isVisible) return null
  // With an inset of 34 the padding at the bottom is 58; the other sides keep the 24 of
  // `styles.layer`.
  return (
    <BlockUiOverlay style={[styles.layer, { paddingBottom: 24 + bottom }]}>
      <View style={styles.middle}>
        <Icon name="cloud-download-outline" size={120} color={color.palette.grey_500} />
        <Text role="alert" style={styles.message}>
          {message}
        </Text>
      </View>
      <View style={styles.buttons}>
        <Button kind="outlined" text={denyMessage} onPress={handleDeny} style={styles.button} />
        <Button text={allowMessage} color={color.shadeOfGreen} onPress={handleAllow} style={styles.button} />
      </View>
    </BlockUiOverlay>
  )
}

/**
 * `middle` takes the height that is left, which pushes the buttons to the bottom, where `flex: 1`
 * gives them equal widths.
 */
const styles = StyleSheet.create({
  layer: { alignItems: "stretch", padding: 24, backgroundColor: color.background },
  middle: { flex: 1, alignItems: "center", justifyContent: "center", gap: 24 },
  message: { fontSize: 18, fontWeight: "bold", textAlign: "center" },
  buttons: { flexDirection: "row", gap: 12 },
  button: { flex: 1 },
})
