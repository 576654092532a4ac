import NetInfo from "@react-native-community/netinfo"
import { env } from "../../env"
import { withinTime } from "../../utils/time-limit"

/** Without an address to ask, only the system's answer is left, which says whether there is a network. */
const isAsked = env.REACHABILITY_URL !== ""
const answerMs = 15_000

NetInfo.configure({
  // The package's own requests multiply: one that is open during a change of network is repeated for ever.
  reachabilityShouldRun: () => false,
  shouldFetchWiFiSSID: false,
  // The system's own test only shows that there is a network, not that the internet answers.
  useNativeReachability: false,
})

/** Asks again and again whether the internet answers. Answers a function that stops it. */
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

/** Reports whether the internet answers, at first and after each change; nothing while it isn't known. */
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
    // The package reports the first state even to a listener that was removed before.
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
