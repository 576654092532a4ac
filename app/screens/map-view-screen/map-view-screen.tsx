/*
 * Puts the home screen together: the map at the bottom, the search and client controls over it,
 * then the menu buttons and the start or end of the working day. `useHomeMap` supplies one `home`
 * object with the map handle, the points and the actions, which is handed down to the parts that
 * need it. The other data comes straight from the stores: each part is an observer and reads what
 * it shows. Until `mapStore.setup` is set, the setup screen stands in for all of this, and until a
 * position is known, a turning logo stands in for the search and the client card.
 */
import { type NavigationProp, type ParamListBase, useNavigation } from "@react-navigation/native"
import { Image } from "expo-image"
import { observer } from "mobx-react-lite"
import { type RefObject, useEffect } from "react"
import { ActivityIndicator, Pressable, StyleSheet, useWindowDimensions, View } from "react-native"
import { Geofence } from "../../components/geofence"
import { Icon } from "../../components/icon"
import { images } from "../../components/images"
import {
  CustomMarker,
  GeoFenceCircleShape,
  isPlace,
  type MapHandle,
  MapView,
  positionOf,
} from "../../components/map"
import { Motion } from "../../components/motion"
import { Text } from "../../components/text"
import { VisitTimer } from "../../components/visit-timer"
import { isRTL, translate } from "../../i18n"
import { useStores } from "../../models"
import { signOutWithWarning } from "../../models/sign-out"
import { color } from "../../theme"
import { msToTime, showAlert } from "../../utils"
import { Callout } from "./callout"
import { ClientCard } from "./client-card"
import { NearByPoints } from "./near-by-points"
import { SetupScreen } from "./setup-screen"
import { StartEndDate } from "./start-end-date"
import { type HomeMap, useHomeMap } from "./use-home-map"
import { VersionController } from "./version-controller"

/** Home: the way to a client, to his visit and through the day. Positions come often, so small parts follow them. */
export const MapViewScreen = observer(function MapViewScreen() {
  const { mapStore, preferencesStore } = useStores()
  useEffect(() => {
    void preferencesStore.punksHandler()
  }, [preferencesStore])
  // `setup` is read inside an observer, so the home appears as soon as it changes, without any
  // navigation.
  return mapStore.setup ? <Home /> : <SetupScreen updateSetupkey={mapStore.updateSetup} />
})

/**
 * Calls the hook once and shares its result, so that the map and the controls over it act on the
 * same handle. The order of the children is the order of drawing: the working day comes after the
 * map and the menu buttons, so its overlay covers them until the day is started.
 */
const Home = () => {
  const home = useHomeMap()
  return (
    <View style={styles.screen}>
      <HomeMapView home={home} />
      <OverMap home={home} />
      <MenuButtons />
      <WorkingDay />
      <Geofence />
      <Version />
    </View>
  )
}

const HomeMapView = observer(function HomeMapView({ home }: { home: HomeMap }) {
  const { mapStore } = useStores()
  // Nearby clients give way to a selected one, even while their switch stays on. The picked point
  // is hidden with them.
  const isNearByShown = mapStore.showNearByClients && !mapStore.selectedClient
  // Clusters are worked out again when the map comes to rest, not during the movement.
  return (
    <MapView
      ref={home.map}
      center={positionOf(mapStore.myLocation)}
      zoom={12}
      maxZoom={20}
      onIdle={() => void home.updateClusters()}
      style={StyleSheet.absoluteFill}
    >
      <Me map={home.map} />
      <SelectedClient home={home} />
      {isNearByShown && home.points.features.length > 0 && (
        <NearByPoints points={home.points} onMarkerSelected={(press) => void home.onMarkerSelected(press)} />
      )}
      {isNearByShown && home.pickedPoint && (
        <Callout
          updateSelectedClient={(id) => void home.updateSelectedClient(id)}
          selectedFeature={home.pickedPoint}
        />
      )}
    </MapView>
  )
})

type OnMap = { map: RefObject<MapHandle | null> }

/**
 * Reads the position itself and draws nothing until `isPlace` accepts it.
 */
const Me = observer(function Me({ map }: OnMap) {
  const { myLocation } = useStores().mapStore
  if (!isPlace(myLocation)) return null
  return <CustomMarker {...myLocation} markerColor="#60A5FA" camera={map} target="myLocation" />
})

const SelectedClient = observer(function SelectedClient({ home }: { home: HomeMap }) {
  const { clientGeoFenceRadius, clientLocation, selectedClient } = useStores().mapStore
  const { map, _fitBounds } = home
  // The effect below depends on the id, not on the object, so new data for the same client doesn't
  // move the camera again.
  const clientId = selectedClient?.client_id
  // Also one who was chosen on another screen.
  useEffect(() => {
    // With no client there is nothing to fit, so clearing the selection leaves the camera where it
    // is.
    if (clientId) void _fitBounds()
  }, [clientId, _fitBounds])

  // Has to stay below the effect, because hooks must run in the same order on each render. A
  // client without a usable place gets neither circle nor marker.
  if (!selectedClient || !isPlace(clientLocation)) return null
  return (
    <>
      <GeoFenceCircleShape coordinate={positionOf(clientLocation)} radius={clientGeoFenceRadius} />
      <CustomMarker {...clientLocation} markerColor="#10B981" camera={map} target="client" />
    </>
  )
})

/**
 * Holds back the controls until there is a position, then places the search near the top and the
 * client card at the foot.
 */
const OverMap = observer(function OverMap({ home }: { home: HomeMap }) {
  const { height } = useWindowDimensions()
  const { mapStore, visitStore } = useStores()
  // A latitude of 0 is taken as no position yet.
  const isLocated = mapStore.myLocation.latitude !== 0
  const { showHere } = home
  // Depends on the flag rather than on the coordinates, so `showHere` runs when the position first
  // becomes known and not again with each later one.
  useEffect(() => {
    if (isLocated) showHere()
  }, [isLocated, showHere])

  // The logo lets touches through, so the map below can be used while waiting.
  if (!isLocated) {
    return (
      <View pointerEvents="none" style={styles.waiting}>
        <Motion name="rotate" cycleMs={2000}>
          <Image source={images.logo} style={styles.logo} contentFit="contain" />
        </Motion>
      </View>
    )
  }
  // The upper block starts at an eighth of the window height, 100 of 800, which leaves room for
  // the menu buttons above it. As it is `box-none`, touches beside its children reach the map.
  return (
    <>
      <View pointerEvents="box-none" style={[styles.top, { top: height / 8 }]}>
        <SearchRow home={home} />
        {visitStore.currentVisitData.visitId && <ActiveVisit home={home} />}
      </View>
      <BottomCard home={home} />
    </>
  )
})

const SearchRow = observer(function SearchRow({ home }: { home: HomeMap }) {
  const navigation = useNavigation<NavigationProp<ParamListBase>>()
  const { mapStore } = useStores()
  const { selectedClient, showNearByClients } = mapStore

  // Switching on asks first, while switching off happens at once.
  const switchNearBy = () => {
    if (showNearByClients) return void mapStore.enabledDisabledNearBy()
    showAlert({
      title: translate("mapViewScreen.nearByClient"),
      message: translate("mapViewScreen.nearByMsg"),
      buttons: [
        { text: translate("common.continue"), onPress: () => void mapStore.enabledDisabledNearBy() },
        { text: translate("common.cancel"), style: "cancel" },
      ],
      cancelable: true,
    })
  }

  // One element for both states; below it is wrapped in a rotation while the search for nearby
  // clients is on.
  const radar = <Icon name="radar" type="MaterialCommunityIcons" color={nearByColor(showNearByClients)} />
  // The field is a link to the search screen, not a text input. It shows the name of the selected
  // client, and the button to clear the selection exists just as long as there is one.
  return (
    <View style={styles.searchRow}>
      <View style={styles.searchCard}>
        <Pressable role="link" onPress={() => navigation.navigate("searchScreen")} style={styles.search}>
          <Icon name="search" size={20} color={color.grey_600} />
          <Text numberOfLines={1} style={[styles.searchText, !selectedClient && styles.placeholder]}>
            {selectedClient ? selectedClient.name : translate("mapViewScreen.searchClients")}
          </Text>
        </Pressable>
        {selectedClient && (
          <Pressable
            role="button"
            aria-label={translate("common.clear")}
            onPress={() => void home._clearSelectedClient()}
            style={styles.clear}
          >
            <Icon name="close" size={22} color={color.grey_600} />
          </Pressable>
        )}
      </View>
      <Pressable
        role="switch"
        aria-checked={showNearByClients}
        aria-label={translate("mapViewScreen.nearByClient")}
        onPress={switchNearBy}
        style={styles.nearBy}
      >
        {showNearByClients ? (
          <Motion name="rotate" cycleMs={4000}>
            {radar}
          </Motion>
        ) : (
          radar
        )}
      </Pressable>
    </View>
  )
})

const nearByColor = (isOn: boolean) => (isOn ? color.success : color.dark)

/**
 * Leads back to the client of the running visit. It calls `updateSelectedClient` without an id,
 * whereas the callout passes the id of the point that was picked.
 */
const ActiveVisit = observer(function ActiveVisit({ home }: { home: HomeMap }) {
  const { visitClient } = useStores().visitStore.currentVisitData
  // While `home` is busy the press is disabled and a spinner replaces the arrow, so impatient taps
  // don't repeat the action. A visit without client data still gets its label, with an empty name.
  return (
    <Pressable
      role="button"
      disabled={home.isBusy}
      onPress={() => void home.updateSelectedClient()}
      style={styles.visit}
    >
      <Text numberOfLines={2} style={styles.visitText}>
        {`${translate("mapViewScreen.currentVisitAt")} ${visitClient?.name ?? ""}`}
      </Text>
      {home.isBusy ? (
        <ActivityIndicator size="small" color={color.light} />
      ) : (
        <Icon name={isRTL() ? "chevron-back" : "chevron-forward"} size={22} color={color.light} />
      )}
    </Pressable>
  )
})

/**
 * Translates the stores into the props of the card, which knows no store itself.
 */
const BottomCard = observer(function BottomCard({ home }: { home: HomeMap }) {
  const navigation = useNavigation<NavigationProp<ParamListBase>>()
  const { mapStore, visitStore } = useStores()
  // Has to convert to a number of milliseconds since the epoch, as it is subtracted from
  // `Date.now()` below: a visit begun 90 seconds ago gives 90000. Without a value no timer is
  // passed, and the card offers to start a visit.
  const { visitTime } = visitStore.currentVisitData
  // An empty name also means that nobody is selected, and hides the card.
  const name = mapStore.selectedClient?.name ?? ""
  return (
    <ClientCard
      show={name !== ""}
      name={name}
      accuracy={mapStore.myLocationAccuracy}
      location={mapStore.myLocation}
      isLoading={visitStore.isLoading}
      visitTimer={
        visitTime && <VisitTimer visitTime={visitTime} fullTime={msToTime(Date.now() - Number(visitTime))} />
      }
      flyToMyLocation={home._flyToMyLocation}
      onViewPress={() => navigation.navigate("clientScreen")}
      onStartVisitPress={home._handleOnStartVisit}
      onNavigatePress={() => void home._handleMapPress()}
    />
  )
})

const MenuButtons = observer(function MenuButtons() {
  // `toggleDrawer` comes from a drawer navigator, so this screen has to stay inside one.
  const navigation = useNavigation<NavigationProp<ParamListBase> & { toggleDrawer(): void }>()
  const { mapStore, preferencesStore, representativeStore } = useStores()
  const top = preferencesStore.isDeviceHasNotch ? 30 : 16

  // The menu stays shut until the day has a start time. A failed read has the same effect, as the
  // press handler swallows the error.
  const openMenu = async () => {
    const { startTime } = await mapStore.getStartEndOfDayTimeWorking()
    if (startTime !== 0) navigation.toggleDrawer()
  }

  // The button on the other side needs the CMMS module; representative data without a list of
  // modules counts as not having it.
  return (
    <>
      <Pressable
        role="button"
        aria-label={translate("componentsTranslations.showMenu")}
        hitSlop={10}
        onPress={() => void openMenu().catch(() => {})}
        style={[styles.menu, { top, start: "5%" }]}
      >
        <Icon name="menu" size={28} />
      </Pressable>
      {representativeStore.repData.modules?.includes("CMMS") && (
        <Pressable
          role="button"
          aria-label={translate("workOrders.workOrders")}
          hitSlop={10}
          onPress={() => navigation.navigate("serviceScreen")}
          style={[styles.menu, { top, end: "5%" }]}
        >
          <Icon name="construct" size={22} />
        </Pressable>
      )}
    </>
  )
})

const WorkingDay = observer(function WorkingDay() {
  // Kept whole as well as taken apart, because signing out needs all the stores.
  const stores = useStores()
  const { mapStore, networkInfoStore, plansStore, representativeStore, synchronizationStore, visitStore } =
    stores
  // A visit counts as running as soon as it has an id, and `StartEndDate` then refuses to end the
  // day.
  return (
    <StartEndDate
      startWorkingDay={mapStore.startWorkingDay}
      endWorkingDay={mapStore.endWorkingDay}
      forcingEndVisit={mapStore.forcingEndVisit}
      geolocation={mapStore.myLocation}
      repCanStartDayWithoutGpsSignal={representativeStore.repData.permissions.repCanStartDayWithoutGpsSignal}
      isConnected={networkInfoStore.isConnected}
      hasVisit={!!visitStore.currentVisitData.visitId}
      // As in the drawer: work that waits to be sent isn't deleted unasked.
      logout={() => signOutWithWarning(stores)}
      setupTodayPlans={plansStore.setupTodayPlans}
      countOfUnsyncedRequests={synchronizationStore.countOfUnsyncedRequests}
      navigationToMainScreen={() => {}}
    />
  )
})

const Version = observer(function Version() {
  const { expires_on, expired, is_severe } = useStores().settingsStore.releaseStatus
  return <VersionController expiresOn={expires_on} expired={expired} isSevere={is_severe} />
})

const shadow = { boxShadow: "0 2px 8px rgba(0, 0, 0, 0.25)" } as const
/**
 * The menu buttons measure 35, but their `hitSlop` of 10 on each side makes 55 touchable.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  waiting: { ...StyleSheet.absoluteFill, alignItems: "center", justifyContent: "center" },
  logo: { width: 75, height: 75 },
  top: { position: "absolute", start: "5%", end: "5%" },
  searchRow: { flexDirection: "row", justifyContent: "space-between", height: 50 },
  searchCard: {
    flex: 1,
    flexDirection: "row",
    marginEnd: 5,
    borderRadius: 8,
    backgroundColor: color.light,
    ...shadow,
  },
  search: { flex: 1, flexDirection: "row", alignItems: "center", gap: 8, paddingHorizontal: 12 },
  searchText: { flex: 1, fontSize: 16, lineHeight: 24 },
  placeholder: { color: color.grey_600 },
  clear: { alignItems: "center", justifyContent: "center", width: 48 },
  nearBy: {
    alignItems: "center",
    justifyContent: "center",
    width: 50,
    borderRadius: 8,
    backgroundColor: color.light,
    ...shadow,
  },
  visit: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    height: 44,
    marginTop: 10,
    paddingHorizontal: 12,
    borderRadius: 8,
    backgroundColor: color.success,
  },
  visitText: { flex: 1, fontSize: 14, lineHeight: 18, fontWeight: "bold", color: color.light },
  menu: {
    position: "absolute",
    alignItems: "center",
    justifyContent: "center",
    width: 35,
    height: 35,
    borderRadius: 8,
    backgroundColor: color.light,
    ...shadow,
  },
})
