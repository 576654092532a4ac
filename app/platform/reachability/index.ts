import NetInfo from "@react-native-community/netinfo"
import { env } from "../../env"
import { withinTime } from "../../utils/time-limit"

/** Without an address to ask, the system's word has to do: it knows whether there is a network. */
const isAsked = env.REACHABILITY_URL !== ""
const answerMs = 15_000

NetInfo.configure({
  // Its own questions multiply: one that is on its way while the network changes is repeated beside the next for ever.
  reachabilityShouldRun: () => false,
  shouldFetchWiFiSSID: false,
  // The system's own test knows only that there is a network, not that anybody answers.
  useNativeReachability: false,
})

/** Asks again and again whether the internet answers, until the answered function is called. */
const keepAsking = (tell: (isReachable: boolean) => void) => {
  let isOver = false
  let pause: ReturnType<typeof setTimeout> | undefined
  const ask = async () => {
    const question = async (signal: AbortSignal) =>
      (await fetch(env.REACHABILITY_URL, { cache: "no-cache", signal })).status === 204
    const isReachable = await withinTime(answerMs, "Nobody answers", question).catch(() => false)
    if (isOver) return
    tell(isReachable)
    pause = setTimeout(ask, isReachable ? 60_000 : 5_000)
  }
  void ask()
  return () => {
    isOver = true
    clearTimeout(pause)
  }
}

/** Tells whether the internet answers, at first and each time that it changes; nothing while it isn't sure. */
export const watchReachability = (listener: (isReachable: boolean) => void) => {
  let told: boolean | undefined
  const tell = (isReachable: boolean) => {
    if (isReachable === told) return
    told = isReachable
    listener(isReachable)
  }
  let isOver = false
  let stopAsking = () => {}
  const stopListening = NetInfo.addEventListener(({ isConnected }) => {
    stopAsking()
    // The first state is told even to whoever has stopped listening before it was known.
    if (isOver) return
    if (isConnected && isAsked) stopAsking = keepAsking(tell)
    else if (isConnected !== null) tell(isConnected)
  })
  return () => {
    isOver = true
    stopListening()
    stopAsking()
  }
}
