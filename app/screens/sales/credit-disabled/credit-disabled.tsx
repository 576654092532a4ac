import { memo } from "react"
import { StyleSheet, View } from "react-native"
import { Button } from "../../../components/button"
import { useLoading } from "../../../components/loading"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color } from "../../../theme"
import { BlockingCard } from "../blocking-card"

type CreditDisabledProps = {
  Connected: boolean
  /** Whether the phone was offline, so that the client's debt isn't known. */
  wasOffline: boolean
  title?: string
  hideMe: () => void
  goToPay?: () => void
  tryAgain?: () => unknown
}

/** Covers a screen if the client would buy beyond the credit limit, or if the client's debt isn't known. */
export const CreditDisabled = memo(function CreditDisabled({
  Connected,
  wasOffline,
  title,
  hideMe,
  goToPay,
  tryAgain,
}: CreditDisabledProps) {
  // The request for the balance may take long, or fail.
  const { isLoading, load } = useLoading()
  const [message, action, onPress] = !Connected
    ? [translate("invoiceReturnScreen.limitConnection")]
    : wasOffline
      ? ([translate("invoiceReturnScreen.syncBalance"), "invoiceReturnScreen.getBalance", tryAgain] as const)
      : ([title, "invoiceReturnScreen.payNow", goToPay] as const)
  return (
    <BlockingCard>
      {!!message && <Text style={styles.message}>{message}</Text>}
      <View style={styles.buttons}>
        <Button kind="outlined" tx="invoiceReturnScreen.dismiss" onPress={hideMe} style={styles.button} />
        {action && (
          <Button
            tx={action}
            color={color.success}
            isBusy={isLoading}
            onPress={() => load(async () => onPress?.())}
            style={styles.button}
          />
        )}
      </View>
    </BlockingCard>
  )
})

const styles = StyleSheet.create({
  message: { fontSize: 17, lineHeight: 25, textAlign: "center" },
  buttons: { flexDirection: "row", gap: 12, width: "100%" },
  button: { flex: 1 },
})
