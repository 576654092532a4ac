import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { ScrollView, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Loading, useLoading } from "../../../components/loading"
import { ScreenHeader } from "../../../components/screen-header"
import { changeApplicationLanguaguage, isRTL, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { navigate } from "../../../platform/navigate"
import { canPrintReceipts } from "../../../platform/printer"
import { color } from "../../../theme"
import { confirmed, showToast } from "../../../utils"
import { SettingsRow } from "./settings-row"
import { WidthDialog } from "./width-dialog"

export const SettingsScreen = observer(function SettingsScreen() {
  const { networkInfoStore, salesStore, settingsStore } = useStores()
  // If the company doesn't track its representatives, there is nothing to switch.
  const [isFollowed] = useState(settingsStore.isLiveLocationEnabled)
  const [isTrackingOn, setIsTrackingOn] = useState(settingsStore.isLocationMonitoringEnabled)
  const [isWidthAsked, setIsWidthAsked] = useState(false)
  const { isLoading, load } = useLoading()
  const { bottom } = useSafeAreaInsets()

  useEffect(() => {
    if (canPrintReceipts) void settingsStore.getPrinterPaperWidth()
  }, [settingsStore])

  const switchTracking = () => {
    setIsTrackingOn(!isTrackingOn)
    void settingsStore.changeLiveTrackingState(!isTrackingOn)
  }

  const onPressFullSyncSales = async () => {
    if (!networkInfoStore.isConnected) {
      return showToast(translate("netInfo.poorConnection"), null, 2000, "warning")
    }
    await load(() => salesStore.syncSteps(true))
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader hasMenu titleTx="settingsScreen.headerTitle" />
      <ScrollView contentContainerStyle={[styles.rows, { paddingBottom: bottom + 8 }]}>
        <SettingsRow icon="language" text={isRTL() ? "English" : "العربـيـة"} onPress={_changeLanguage} />
        {canPrintReceipts && (
          <SettingsRow
            icon="bluetooth-connected"
            tx="bluetooth.bluetoothManger"
            onPress={() => navigate("foundDevices")}
          />
        )}
        {isFollowed && (
          <SettingsRow
            icon="my-location"
            tx="settingsScreen.switchLiveTracking"
            isOn={isTrackingOn}
            onPress={switchTracking}
          />
        )}
        {canPrintReceipts && (
          <SettingsRow
            icon="printer"
            iconType="MaterialCommunityIcons"
            tx="settingsScreen.printerSettings"
            value={isWidthAsked ? undefined : settingsStore.printerWidth}
            onPress={() => setIsWidthAsked(true)}
          />
        )}
        <SettingsRow
          icon="md-cloud-download-outline"
          iconType="Ionicons"
          tx="settingsScreen.fullSyncSales"
          onPress={onPressFullSyncSales}
        />
      </ScrollView>
      <WidthDialog isVisible={isWidthAsked} onClose={() => setIsWidthAsked(false)} />
      <Loading
        modalVisible={isLoading}
        animation="pulse"
        iconType="FontAwesome5"
        iconName="cloudversify"
        translateKey="SalesScreen.salesSync"
      />
    </View>
  )
})

/** Restarts the application in the other language. */
const _changeLanguage = async () => {
  const isMeant = await confirmed({
    titleTx: "settingsScreen.changeLanguage",
    message: translate("settingsScreen.doYoWantChangeLanguage", {
      lang: translate(isRTL() ? "settingsScreen.english" : "settingsScreen.arabic"),
    }),
    yesTx: "common.confirm",
    noTx: "common.cancel",
  })
  if (isMeant) await changeApplicationLanguaguage({ newLanguage: isRTL() ? "en" : "ar" })
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  rows: { paddingTop: 8 },
})
