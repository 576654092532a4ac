import { Image } from "expo-image"
import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import type { TxKey } from "../../i18n"
import { useStores } from "../../models"
import { color, typography } from "../../theme"
import { Button } from "../button"
import { Dialog } from "../dialog"
import { images } from "../images"
import { Text } from "../text"

/**
 * For representatives who may only work online: stands in front of everything while the phone is offline, and after
 * that until its clock is known to agree with the back office's.
 */
export const OnlineWorkDialog = observer(function OnlineWorkDialog() {
  const { networkInfoStore } = useStores()
  const { isConnected, wasOffline } = networkInfoStore
  const clock = useClockCheck(isConnected && wasOffline)
  return (
    <Dialog isVisible={!isConnected || wasOffline}>
      <View role="alert" style={styles.card}>
        <Image source={images.logo} style={styles.logo} />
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
      </View>
    </Dialog>
  )
})

/** Compares the clocks each time that it falls due, and says why that didn't end well. */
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

const logoSize = 50

const styles = StyleSheet.create({
  card: {
    gap: 16,
    alignItems: "center",
    width: "85%",
    padding: 24,
    paddingTop: logoSize,
    borderRadius: 12,
    backgroundColor: color.light,
  },
  logo: { position: "absolute", top: -logoSize / 2, width: logoSize, height: logoSize, borderRadius: 12 },
  text: { fontFamily: typography.thin, fontSize: 16, lineHeight: 26, textAlign: "center" },
})
