/*
 * Turns the state of the location services, as the map store reports it, into a dialog over the
 * application. The state is a key into a table of texts, and a state without an entry there means
 * that nothing is wrong. No callback for closing is passed to the dialog: it follows the store,
 * and goes once the state has no complaint any more.
 */
import { observer } from "mobx-react-lite"
import { Platform, StyleSheet } from "react-native"
import type { TxKey } from "../../i18n"
import { useStores } from "../../models"
import { typography } from "../../theme"
import { openAppSettings } from "../../utils/device"
import { Button } from "../button"
import { Dialog, DialogCard } from "../dialog"
import { Text } from "../text"

/**
 * `isBeyondSettings` leaves out the button that opens the settings.
 */
type Complaint = { title: TxKey; message: TxKey; isBeyondSettings?: boolean }

/**
 * The keys must match the values of `locationServices` exactly. A misspelt one raises no error:
 * the lookup finds nothing and the dialog stays hidden.
 */
const complaints: Readonly<Record<string, Complaint>> = {
  LOCATION_OFF: {
    title: "common.gatheringLocationInfo",
    message: Platform.OS === "ios" ? "common.makeSureLocationIsOnIos" : "common.makeSureLocationIsOnAndroid",
  },
  TIME_MANIPULATION: { title: "mapViewScreen.timeTitle", message: "mapViewScreen.timeMessage" },
  MOCKED: {
    title: "mapViewScreen.locationMocked",
    message: "mapViewScreen.weAreDetectLocationMocking",
    isBeyondSettings: true,
  },
  PRECISE_LOCATION: {
    title: "mapViewScreen.preciseLocationTitle",
    message: "mapViewScreen.preciseLocationMessage",
  },
  PERMISSION: {
    title: "mapViewScreen.locationPermission",
    message: "mapViewScreen.weAreDetectLocationPermission",
  },
  HIGH_ACCURACY: { title: "mapViewScreen.highAccuracy", message: "mapViewScreen.weAreDetectLowAccuracy" },
  INAPPUSE: { title: "mapViewScreen.inAppUse", message: "mapViewScreen.inAppUseMessage" },
}

/** Blocks the application while positions can't be trusted, and says what is wrong. */
export const PermissionsMonitor = observer(function PermissionsMonitor() {
  const { setup, locationServices } = useStores().mapStore
  // Before `setup` is set, no state counts as a complaint. After that, "MOCKED" shows its texts
  // without a button, and "PERMISSION" shows its own with one.
  const complaint = setup ? complaints[locationServices] : undefined
  return (
    <Dialog isAboveAll isVisible={complaint !== undefined} backdropOpacity={0.7}>
      {complaint && (
        <DialogCard role="alert">
          <Text role="heading" tx={complaint.title} style={styles.title} />
          <Text tx={complaint.message} style={styles.message} />
          {!complaint.isBeyondSettings && (
            <Button tx="mapViewScreen.goSettings" onPress={openAppSettings} style={styles.button} />
          )}
        </DialogCard>
      )}
    </Dialog>
  )
})

const styles = StyleSheet.create({
  title: { fontFamily: typography.bold, fontSize: 18, lineHeight: 28 },
  message: { fontSize: 15, lineHeight: 25 },
  button: { alignSelf: "flex-end" },
})
