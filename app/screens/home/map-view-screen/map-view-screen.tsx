/*
 * Chooses between the introduction and Home, and connects the stores to the parts of which Home
 * consists. `useHomeMap` yields one `home` object for both the map and the controls over it, so a
 * press on a control acts on the map that is shown. `WorkingDay` encloses these and the corner
 * buttons and hands the stores' actions and state down as props, while the geofence and the
 * version check stay outside it. The parts read the stores in observers of their own, so a change
 * redraws the part that uses it and not the whole screen.
 */
import { DrawerActions } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { type ReactNode, useEffect } from "react"
import { StyleSheet, View, type ViewStyle } from "react-native"
import { useBackOnline } from "../../../components/back-online"
import { Icon } from "../../../components/icon"
import { useNavigation } from "../../../components/navigating"
import { Pressable } from "../../../components/pressable"
import { type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { signOutWithWarning } from "../../../models/sign-out"
import { navigate } from "../../../platform/navigate"
import { color, shadows } from "../../../theme"
import { reporting } from "../../../utils"
import { Geofence } from "../geofence"
import { HomeMapView } from "./home-map-view"
import { OverMap } from "./over-map"
import { SetupScreen } from "./setup-screen"
import { StartEndDate } from "./start-end-date"
import { useHomeMap } from "./use-home-map"
import { VersionController } from "./version-controller"

/** Home: the map with the clients, the running visit and the working day. */
export const MapViewScreen = observer(function MapViewScreen() {
  const { mapStore, preferencesStore } = useStores()
  useEffect(() => {
    void preferencesStore.punksHandler()
  }, [preferencesStore])
  // `setup` is observed, so the introduction gives way to Home as soon as the store changes it,
  // without any navigation.
  return mapStore.setup ? <Home /> : <SetupScreen updateSetupkey={mapStore.updateSetup} />
})

const Home = () => (
  <View style={styles.screen}>
    <WorkingDay>
      <MapAndClient />
      <MenuButtons />
    </WorkingDay>
    <Geofence />
    <Version />
  </View>
)

/**
 * The hook is called here, in the nearest common parent, because two calls would give the map and
 * its controls separate states. `OverMap` comes second so that it is drawn above the map.
 */
const MapAndClient = () => {
  const home = useHomeMap()
  return (
    <>
      <HomeMapView home={home} />
      <OverMap home={home} />
    </>
  )
}

const MenuButtons = observer(function MenuButtons() {
  const navigation = useNavigation()
  const { mapStore, preferencesStore, representativeStore } = useStores()
  const top = preferencesStore.isDeviceHasNotch ? 30 : 16
  // Asks the store at the moment of the press instead of keeping the start time from the last
  // render. A start time of 0 means that no day has begun, and then the press does nothing.
  const openMenu = async () => {
    const { startTime } = await mapStore.getStartEndOfDayTimeWorking()
    if (startTime !== 0) navigation.dispatch(DrawerActions.toggleDrawer())
  }

  return (
    <>
      <CornerButton
        icon="menu"
        tx="componentsTranslations.showMenu"
        onPress={() => openMenu().catch(() => {})}
        place={{ top, start: "5%" }}
      />
      {representativeStore.repData.modules?.includes("CMMS") && (
        <CornerButton
          icon="construct"
          tx="workOrders.workOrders"
          onPress={() => navigation.navigate("serviceScreen")}
          place={{ top, end: "5%" }}
        />
      )}
    </>
  )
})

/**
 * `place` is applied after the shared corner style and holds only the position. Its `start` and
 * `end` follow the writing direction, so the buttons change sides in a right-to-left language.
 */
type CornerButtonProps = { icon: string; tx: TxKey; onPress: () => void; place: ViewStyle }

const CornerButton = ({ icon, tx, onPress, place }: CornerButtonProps) => (
  <Pressable
    role="button"
    aria-label={translate(tx)}
    hitSlop={10}
    onPress={onPress}
    style={({ pressed }) => [styles.corner, place, pressed && styles.pressed]}
  >
    <Icon name={icon} />
  </Pressable>
)

/**
 * `geolocation` is a function, so the position isn't read while this component renders, and a new
 * one doesn't redraw everything that the working day encloses. The visit's id becomes a boolean:
 * an empty or absent id means no visit.
 */
const WorkingDay = observer(function WorkingDay({ children }: { children: ReactNode }) {
  // Kept whole as well as taken apart, because signing out needs all the stores.
  const stores = useStores()
  const { mapStore, networkInfoStore, plansStore, representativeStore, synchronizationStore, visitStore } =
    stores
  return (
    <StartEndDate
      startWorkingDay={mapStore.startWorkingDay}
      endWorkingDay={mapStore.endWorkingDay}
      forcingEndVisit={mapStore.forcingEndVisit}
      geolocation={() => mapStore.myLocation}
      repCanStartDayWithoutGpsSignal={representativeStore.repData.permissions.repCanStartDayWithoutGpsSignal}
      isConnected={networkInfoStore.isConnected}
      hasVisit={!!visitStore.currentVisitData.visitId}
      logout={() =>
        signOutWithWarning(stores, {
          title: "Orvanta Pro",
          messageTx: "darwerContent.logoutAlert",
          yesTx: "darwerContent.logingOut",
        })
      }
      setupTodayPlans={plansStore.setupTodayPlans}
      countOfUnsyncedRequests={synchronizationStore.countOfUnsyncedRequests}
      // Only the home screen asks to start the next day, which would be forgotten on another screen.
      navigationToMainScreen={() => navigate(translate("appDrawer.home"))}
    >
      {children}
    </StartEndDate>
  )
})

/**
 * Reads the release status in a component of its own, so that a newly fetched status redraws only
 * the version check.
 */
const Version = observer(function Version() {
  const { settingsStore } = useStores()
  const { expires_on, expired, is_severe } = settingsStore.releaseStatus
  // After an update without network, the stored status may still demand the update: ask again when online.
  useBackOnline(() => void reporting("asking for the release", settingsStore.setReleaseStatus))
  return <VersionController expiresOn={expires_on} expired={expired} isSevere={is_severe} />
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  pressed: { opacity: 0.7 },
  corner: {
    position: "absolute",
    alignItems: "center",
    justifyContent: "center",
    width: 35,
    height: 35,
    borderRadius: 8,
    backgroundColor: color.light,
    boxShadow: shadows.floating,
  },
})
