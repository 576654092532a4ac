/*
 * Decides what the user sees of the connection, from what four stores hold: nothing, a dialog that
 * blocks, or a strip. The checks run in a fixed order: login first, then the rule for online-only
 * work, then the connection, then the requests that wait. The hooks come before these checks, so
 * the network is watched even while nobody is logged in.
 */
import { observer } from "mobx-react-lite"
import { useEffect } from "react"
import { Dimensions, Platform, StyleSheet } from "react-native"
import { translate } from "../../i18n"
import { useStores } from "../../models"
import { navigateKeeping } from "../../platform/navigate"
import { color, tailwindPalette } from "../../theme"
import { useLasting } from "../loading"
import { Pressable } from "../pressable"
import { Text } from "../text"
import { OnlineWorkDialog } from "./online-work-dialog"

/** Follows the network, and shows a strip over every screen while the phone is offline or uploading. */
export const NetworkInfo = observer(function NetworkInfo() {
  const { networkInfoStore, preferencesStore, representativeStore, synchronizationStore } = useStores()

  // Counts the waiting requests once at the start. What `watchNetwork` returns goes to React as
  // the clean-up, which ends the watching when this component goes.
  useEffect(() => {
    void synchronizationStore.updateCountOfUnsyncedRequests()
    return networkInfoStore.watchNetwork()
  }, [networkInfoStore, synchronizationStore])

  const unsyncedCount = synchronizationStore.countOfUnsyncedRequests
  // Most writes are sent at once. Without a delay, the strip would move the screen for each of them.
  const isUploading = useLasting(unsyncedCount > 0 && networkInfoStore.isConnected, 2000)

  // Must stay below the hooks, because React needs the same hooks in each render.
  if (!preferencesStore.isLogin) return null
  // Comes before the strips, so these representatives see neither of them.
  if (representativeStore.repData.force_online_connectivity) return <OnlineWorkDialog />

  if (!networkInfoStore.isConnected) {
    return (
      <Text role="status" style={[styles.strip, { height: offlineHeight }]}>
        {unsyncedCount > 0
          ? translate("netInfo.noInternetConnectionWithUnsynced", { unsyncedCount })
          : translate("netInfo.noInternetConnection")}
      </Text>
    )
  }
  return isUploading ? (
    <Pressable
      role="link"
      hitSlop={hitSlop}
      onPress={() => navigateKeeping(translate("appDrawer.unsyncedRequests"), "unsyncedRequestScreen")}
    >
      <Text style={[styles.strip, { height: waitingHeight(preferencesStore.isDeviceHasNotch) }]}>
        {translate("netInfo.unsyncedRequests", { unsyncedCount })}
      </Text>
    </Pressable>
  ) : null
})

// On iOS the strip reaches below the notch.
const isIos = Platform.OS === "ios"
/**
 * Worked out once, when the module loads. An iOS screen 844 points high gets 50, one of 667 gets
 * 30, and other platforms get 25.
 */
const offlineHeight = !isIos ? 25 : Dimensions.get("screen").height >= 800 ? 50 : 30
const waitingHeight = (hasNotch: boolean) => (!isIos ? 25 : hasNotch ? 55 : 30)
const hitSlop = { bottom: 20 }

const styles = StyleSheet.create({
  strip: {
    width: "100%",
    fontSize: 13,
    lineHeight: 25,
    textAlign: "center",
    textAlignVertical: "bottom",
    color: color.blackDark,
    backgroundColor: tailwindPalette.amber[600],
  },
})
