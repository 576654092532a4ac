import NetInfo from "@react-native-community/netinfo"
import { env } from "../../env"

/** Without an address to ask, the system's word has to do: it knows whether there is a network. */
const isAsked = env.REACHABILITY_URL !== ""

NetInfo.configure({
  reachabilityUrl: env.REACHABILITY_URL,
  reachabilityMethod: "GET",
  reachabilityTest: async ({ status }) => status === 204,
  reachabilityLongTimeout: 60_000,
  reachabilityShortTimeout: 5_000,
  reachabilityRequestTimeout: 15_000,
  reachabilityShouldRun: () => isAsked,
  shouldFetchWiFiSSID: false,
  // The system's own test knows only that there is a network, not that anybody answers.
  useNativeReachability: false,
})

/** Tells each time whether the internet answers; nothing while it isn't sure. */
export const watchReachability = (listener: (isReachable: boolean) => void) =>
  NetInfo.addEventListener(({ isConnected, isInternetReachable }) => {
    const isOnline = isAsked ? isInternetReachable : isConnected
    if (isOnline !== null) listener(isOnline)
  })
