import NetInfo from "@react-native-community/netinfo"
import { env } from "../../env"

NetInfo.configure({
  reachabilityUrl: env.REACHABILITY_URL,
  reachabilityMethod: "GET",
  reachabilityTest: async ({ status }) => status === 204,
  reachabilityLongTimeout: 60_000,
  reachabilityShortTimeout: 5_000,
  reachabilityRequestTimeout: 15_000,
  reachabilityShouldRun: () => true,
  shouldFetchWiFiSSID: false,
  // The system's own test knows only that there is a network, not that anybody answers.
  useNativeReachability: false,
})

/** Tells each time whether the internet answers; nothing while it isn't sure. */
export const watchReachability = (listener: (isReachable: boolean) => void) =>
  NetInfo.addEventListener(({ isInternetReachable }) => {
    if (isInternetReachable !== null) listener(isInternetReachable)
  })
