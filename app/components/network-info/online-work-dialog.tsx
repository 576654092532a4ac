import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { ActivityIndicator, StyleSheet } from "react-native"
import type { TxKey } from "../../i18n"
import { useStores } from "../../models"
import { color, typography } from "../../theme"
import { Button } from "../button"
import { Dialog, DialogCard } from "../dialog"
import { Text } from "../text"

/**
 * For representatives who may only work online: blocks the application while the phone is offline, and after
 * that until its clock agrees with the back office's.
 */
export const OnlineWorkDialog = observer(function OnlineWorkDialog() {
  const { networkInfoStore } = useStores()
  const { isConnected, wasOffline } = networkInfoStore
  const clock = useClockCheck(isConnected && wasOffline)
  return (
    <Dialog isAboveAll isVisible={!isConnected || wasOffline}>
      <DialogCard hasLogo role="alert">
        {!isConnected ? (
          <Text tx="mapViewScreen.onlineOnly" style={styles.text} />
        ) : clock.problem ? (
          <>
            <Text tx={clock.problem} style={styles.text} />
            <Button tx="mapViewScreen.pleaseTryAgain" onPress={clock.check} />
          </>
        ) : (
          <>
            <ActivityIndicator size="large" color={color.orangeColor} />
            <Text tx="mapViewScreen.checkingTime" style={styles.text} />
          </>
        )}
      </DialogCard>
    </Dialog>
  )
})

/** Compares the phone's clock with the back office's when `isDue`, and answers why that failed. */
const useClockCheck = (isDue: boolean) => {
  const { networkInfoStore } = useStores()
  const [problem, setProblem] = useState<TxKey>()
  const [attempt, setAttempt] = useState(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new attempt is a new check.
  useEffect(() => {
    if (!isDue) return
    let isLate = false
    const show = (found?: TxKey) => !isLate && setProblem(found)
    show()
    networkInfoStore.checkServerTime().then(
      (agrees) => show(agrees ? undefined : "mapViewScreen.timeError"),
      () => show("netInfo.poorConnection"),
    )
    return () => {
      isLate = true
    }
  }, [isDue, attempt, networkInfoStore])

  return { problem, check: () => setAttempt(attempt + 1) }
}

const styles = StyleSheet.create({
  text: { fontFamily: typography.thin, fontSize: 16, lineHeight: 26, textAlign: "center" },
})
