import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { ActivityIndicator, StyleSheet } from "react-native"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { VisitTimer } from "../../../components/visit-timer"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { msToTime, showAlert, showFailure } from "../../../utils"

/** Tells when a phone call with the client began and ended: once in each visit. */
export const MakeCallButton = observer(function MakeCallButton({
  repCanMakeCall,
}: {
  repCanMakeCall: boolean
}) {
  const { visitId } = useStores().visitStore.currentVisitData
  return repCanMakeCall && <CallButton key={visitId} />
})

const CallButton = () => {
  const { visitStore } = useStores()
  const [start, setStart] = useState<string | null>(null)
  const [end, setEnd] = useState<string | null>(null)
  const [isLoading, setIsLoading] = useState(true)

  const keeping = async (work: () => Promise<void>) => {
    setIsLoading(true)
    try {
      await work()
    } catch (error) {
      showFailure(error)
    }
    setIsLoading(false)
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: read once, then the button knows better
  useEffect(() => {
    void keeping(async () => {
      const { call_start_time, call_end_time } = await visitStore.getStartEndCall()
      setStart(call_start_time)
      setEnd(call_end_time)
    })
  }, [])

  const keepNow = (keep: (time: string) => Promise<unknown>, show: (time: string) => void) =>
    keeping(async () => {
      const time = `${Date.now()}`
      await keep(time)
      show(time)
    })
  const startCallOnPress = () => keepNow(visitStore.setStartCall, setStart)
  const endCallOnPress = () => keepNow(visitStore.setEndCall, setEnd)

  const ask = () => {
    const [title, message, text, act] = start
      ? (["endCall", "endCallMessage", "endCallButton", endCallOnPress] as const)
      : (["startCall", "startCallMessage", "startCallButton", startCallOnPress] as const)
    showAlert({
      title: translate(`clientScreen.${title}`),
      message: translate(`clientScreen.${message}`),
      buttons: [
        { text: translate("common.cancel"), style: "cancel" },
        { text: translate(`clientScreen.${text}`), onPress: () => void act() },
      ],
    })
  }

  const backgroundColor = !start
    ? color.palette.mountainMeadow
    : end
      ? color.palette.flamingo
      : color.palette.buttercup
  return (
    <Pressable role="button" disabled={!!end} onPress={ask} style={[styles.button, { backgroundColor }]}>
      {isLoading ? (
        <ActivityIndicator size="small" color={color.dark} />
      ) : !start ? (
        <Text tx="clientScreen.startCall" style={styles.text} />
      ) : end ? (
        <Text style={styles.text}>{msToTime(Number(end) - Number(start))}</Text>
      ) : (
        <VisitTimer visitTime={start} fullTime={msToTime(Date.now() - Number(start))} style={styles.text} />
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    minWidth: 112,
    minHeight: 44,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 12,
    borderRadius: 8,
  },
  text: { fontSize: 13, fontWeight: "bold", color: color.dark },
})
