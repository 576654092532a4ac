import { StyleSheet } from "react-native"
import { links } from "../../platform/links"
import { color } from "../../theme"
import { confirmed } from "../../utils/toast"
import { Button } from "../button"
import { Notice } from "../notice-screen"
import { Text } from "../text"

type StartFailureProps = {
  /** Why the phone's database can't be opened. Undefined if something else went wrong. */
  reason?: "locked" | "newer" | "full" | "unreadable"
  /** The technical error, for the support. */
  message: string
  onRetry: () => void
  onStartAfresh: () => void
}

/**
 * Replaces the application when it can't start. A sign-in screen would be wrong: the user's work may still be
 * on the phone.
 */
export const StartFailure = ({ reason, message, onRetry, onStartAfresh }: StartFailureProps) => {
  const askWhetherToStartAfresh = async () => {
    const isMeant = await confirmed({
      messageTx: "startFailure.startAfreshQuestion",
      yesTx: "startFailure.startAfresh",
      noTx: "common.cancel",
      isDestructive: true,
    })
    if (isMeant) onStartAfresh()
  }
  return (
    <Notice icon={reason === "locked" ? "lock-closed-outline" : "warning-outline"}>
      <Text
        role="alert"
        tx={reason ? `startFailure.${reason}` : "common.errorOccurredTryAgain"}
        style={styles.text}
      />
      <Text text={message} selectable style={styles.message} />
      {reason === "newer" && (
        <Button tx="mapViewScreen.openStore" onPress={() => links.open(links.storePage)} />
      )}
      <Button
        tx="mapViewScreen.pleaseTryAgain"
        kind={reason === "newer" ? "outlined" : "filled"}
        onPress={onRetry}
      />
      {(reason === "locked" || reason === "unreadable") && (
        <Button kind="plain" tx="startFailure.startAfresh" onPress={askWhetherToStartAfresh} />
      )}
    </Notice>
  )
}

const styles = StyleSheet.create({
  text: { fontSize: 16, lineHeight: 24, textAlign: "center" },
  message: { fontSize: 12, textAlign: "center", color: color.darkGray },
})
