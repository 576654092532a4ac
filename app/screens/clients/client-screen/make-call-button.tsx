/*
 * One button takes a call through three states: not started, running and ended. The two times live
 * in the visit store and are copied into local state on mounting, so a running call is picked up
 * again when the screen is reopened. Each press asks for confirmation, then stores the current
 * time and shows it.
 */
import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { ActivityIndicator, StyleSheet } from "react-native"
import { useLoading } from "../../../components/loading"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { VisitTimer } from "../../../components/visit-timer"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { confirmed, msToTime } from "../../../utils"

/** Records when a phone call with the client began and ended, once in each visit. */
export const MakeCallButton = observer(function MakeCallButton({
  repCanMakeCall,
}: {
  repCanMakeCall: boolean
}) {
  const { visitId } = useStores().visitStore.currentVisitData
  // The key ties the local times to one visit: another `visitId` mounts a new button, which reads
  // its own times instead of keeping those of the visit before.
  return repCanMakeCall && <CallButton key={visitId} />
})

const CallButton = () => {
  const { visitStore } = useStores()
  // Both times are milliseconds since 1970, kept as strings; null means that it hasn't happened.
  const [start, setStart] = useState<string | null>(null)
  const [end, setEnd] = useState<string | null>(null)
  const { isLoading, load } = useLoading(true)

  // biome-ignore lint/correctness/useExhaustiveDependencies: read once, then the button knows better
  useEffect(() => {
    void load(async () => {
      const { call_start_time, call_end_time } = await visitStore.getStartEndCall()
      setStart(call_start_time)
      setEnd(call_end_time)
    })
  }, [])

  // The time is taken before the saving, so a slow store doesn't shift it. The button changes
  // after `keep` has succeeded, and a time that couldn't be stored is not shown.
  const keepNow = (keep: (time: string) => Promise<unknown>, show: (time: string) => void) =>
    load(async () => {
      const time = `${Date.now()}`
      await keep(time)
      show(time)
    })

  const ask = async () => {
    // `start` alone decides, because the button is disabled once there is an end.
    const call = start ? "endCall" : "startCall"
    const isMeant = await confirmed({
      titleTx: `clientScreen.${call}`,
      messageTx: `clientScreen.${call}Message`,
      yesTx: `clientScreen.${call}Button`,
      noTx: "common.cancel",
    })
    if (!isMeant) return
    await (start ? keepNow(visitStore.setEndCall, setEnd) : keepNow(visitStore.setStartCall, setStart))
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
