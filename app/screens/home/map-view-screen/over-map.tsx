/*
 * Lays the search row, the running visit and the client card over the map, or a waiting sign as
 * long as there is no position. What the user presses goes to the functions of `home`, to
 * navigation or, for the nearby switch, first to a question. The stores then change, and the
 * observers that read them redraw. Values that change with each position are read late, either in
 * a function called on demand or in a small observer of their own, so that the rest stays as it
 * is.
 */
import { Image } from "expo-image"
import { observer } from "mobx-react-lite"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { images } from "../../../components/images"
import { Motion } from "../../../components/motion"
import { useNavigation } from "../../../components/navigating"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { VisitTimer } from "../../../components/visit-timer"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color, shadows } from "../../../theme"
import { confirmed, isolated, msToTime } from "../../../utils"
import { ClientCard } from "./client-card"
import { CURRENT_VISIT_BTN, GAP, SEARCH_BAR_WIDTH, SEARCH_CARD_HEIGHT, useHomeLayout } from "./layout"
import type { HomeMap } from "./use-home-map"

type OverMapProps = { home: HomeMap }

/** The controls over the map. This component reads no position, since a new one comes every two seconds. */
export const OverMap = observer(function OverMap({ home }: OverMapProps) {
  const { mapStore, visitStore } = useStores()
  // The same layout hook also gives the margins that the controls cover, so the two agree. In a
  // window 800 high the search row begins at 100, and the covered top is 100 + 50 + 10 + 44 + 40 =
  // 244.
  const { searchTop } = useHomeLayout()
  // A yes or no that stays the same from one position to the next, unlike the position itself.
  const { isLocated } = mapStore
  return (
    <>
      <View pointerEvents="box-none" style={[styles.top, { top: searchTop }]}>
        {isLocated && <SearchRow home={home} />}
        {/* Shown without a position, too: indoors there may be none for hours, also after a restart
            during the visit. */}
        {visitStore.currentVisitData.visitId && <ActiveVisit home={home} />}
      </View>
      {isLocated ? <BottomCard home={home} /> : <Waiting />}
    </>
  )
})

/**
 * Touches pass through it to whatever lies below, so the waiting sign blocks nothing although it
 * fills the screen.
 */
const Waiting = () => (
  <View pointerEvents="none" style={styles.waiting}>
    <Motion name="rotate" cycleMs={2000} timing="ease-in-out">
      <Image source={images.logo} style={styles.logo} contentFit="contain" />
    </Motion>
    <Text role="status" tx="mapViewScreen.findingPosition" style={styles.waitingText} />
  </View>
)

/**
 * The selected client decides two things: whether the field shows a name or the greyed invitation
 * to search, and whether the button for clearing is there. The field is no text input but a link
 * to the search screen.
 */
const SearchRow = observer(function SearchRow({ home }: OverMapProps) {
  const navigation = useNavigation()
  const { selectedClient } = useStores().mapStore
  return (
    <View style={styles.searchRow}>
      <View style={styles.searchCard}>
        <Pressable
          role="link"
          onPress={() => navigation.navigate("searchScreen")}
          style={({ pressed }) => [styles.search, pressed && styles.pressed]}
        >
          <Icon name="search" size={20} color={color.grey_600} />
          <Text numberOfLines={1} style={[styles.searchText, !selectedClient && styles.placeholder]}>
            {selectedClient ? selectedClient.name : translate("mapViewScreen.searchClients")}
          </Text>
        </Pressable>
        {selectedClient && (
          <Pressable
            role="button"
            aria-label={translate("common.clear")}
            onPress={home._clearSelectedClient}
            style={({ pressed }) => [styles.clear, pressed && styles.pressed]}
          >
            <Icon name="close" size={22} color={color.grey_600} />
          </Pressable>
        )}
      </View>
      <NearByButton onSwitch={home.switchNearBy} />
    </View>
  )
})

/**
 * Switching on asks first, switching off happens at once. The icon turns only while the clients
 * nearby are shown.
 */
const NearByButton = observer(function NearByButton({ onSwitch }: { onSwitch: () => unknown }) {
  const { showNearByClients } = useStores().mapStore
  const askFirst = async () => {
    const isMeant = await confirmed({
      titleTx: "mapViewScreen.nearByClient",
      messageTx: "mapViewScreen.nearByMsg",
      yesTx: "common.continue",
      noTx: "common.cancel",
    })
    // Without a yes nothing is switched, so the state in the store and the look of the button stay
    // as they were.
    if (isMeant) await onSwitch()
  }
  return (
    <Pressable
      role="switch"
      aria-checked={showNearByClients}
      aria-label={translate("mapViewScreen.nearByClient")}
      onPress={showNearByClients ? onSwitch : askFirst}
      style={({ pressed }) => [styles.nearBy, pressed && styles.pressed]}
    >
      {showNearByClients ? (
        <Motion name="rotate" cycleMs={4000}>
          <Icon name="radar" type="MaterialCommunityIcons" color={color.success} />
        </Motion>
      ) : (
        <Icon name="radar" type="MaterialCommunityIcons" color={color.dark} />
      )}
    </Pressable>
  )
})

/**
 * Is shown for a visit even if its client is missing, in which case the name is left empty. While
 * `home` is busy the button is disabled and a spinner replaces the arrow, so a second press can't
 * start the same work again.
 */
const ActiveVisit = observer(function ActiveVisit({ home }: OverMapProps) {
  // Read from the visit and not from the selected client: the user may be looking at another
  // client during a visit.
  const { visitClient } = useStores().visitStore.currentVisitData
  return (
    <Pressable
      role="button"
      disabled={home.isBusy}
      onPress={() => home.updateSelectedClient()}
      style={({ pressed }) => [styles.visit, pressed && styles.pressed]}
    >
      <Text numberOfLines={2} style={styles.visitText}>
        {`${translate("mapViewScreen.currentVisitAt")} ${isolated(visitClient?.name ?? "")}`}
      </Text>
      {home.isBusy ? (
        <ActivityIndicator size="small" color={color.light} />
      ) : (
        <Icon name="chevron-forward" size={22} />
      )}
    </Pressable>
  )
})

/**
 * The card is shown when the selected client has a name, so no client and an empty name both hide
 * it. `location` is a function and the accuracy an element with its own observer, which keeps new
 * positions from redrawing the card through this component. `fullTime` is the time since the visit
 * began: a start 90,000 ms ago gives `msToTime` 90,000. Without a start time there is no timer.
 */
const BottomCard = observer(function BottomCard({ home }: OverMapProps) {
  const navigation = useNavigation()
  const { mapStore, visitStore } = useStores()
  const { visitTime } = visitStore.currentVisitData
  const name = mapStore.selectedClient?.name ?? ""
  return (
    <ClientCard
      show={name !== ""}
      name={name}
      accuracy={<Accuracy />}
      location={() => mapStore.myLocation}
      isLoading={visitStore.isLoading}
      visitTimer={
        visitTime && (
          <VisitTimer
            visitTime={visitTime}
            fullTime={msToTime(Date.now() - Number(visitTime))}
            style={styles.onGreen}
          />
        )
      }
      flyToMyLocation={home._flyToMyLocation}
      onViewPress={() => navigation.navigate("clientScreen")}
      onStartVisitPress={home._handleOnStartVisit}
      onNavigatePress={home._handleMapPress}
    />
  )
})

/**
 * Reads the accuracy while rendering, so it redraws whenever that value changes; being an observer
 * of its own, it does so alone. The value is rounded to whole meters, so 4.6 is shown as 5.
 */
const Accuracy = observer(function Accuracy() {
  const meters = Math.round(useStores().mapStore.myLocationAccuracy)
  return (
    <Text numberOfLines={1} style={styles.accuracy}>
      {`${translate("mapViewScreen.accurateLocation")} : ${meters} ${translate("searchScreen.m")}`}
    </Text>
  )
})

/**
 * The heights of the search row and the visit button, and the gap between them, come from the
 * layout file, where the map's free area is computed from the same numbers. A height changed only
 * here would let the controls cover what the map believes to be visible.
 */
const styles = StyleSheet.create({
  waiting: { ...StyleSheet.absoluteFill, alignItems: "center", justifyContent: "center", gap: 16 },
  logo: { width: 75, height: 75 },
  waitingText: {
    paddingHorizontal: 12,
    borderRadius: 8,
    fontSize: 15,
    lineHeight: 28,
    backgroundColor: color.light,
  },
  pressed: { opacity: 0.7 },
  top: { position: "absolute", start: "5%", width: SEARCH_BAR_WIDTH, gap: GAP },
  searchRow: { flexDirection: "row", gap: 5, height: SEARCH_CARD_HEIGHT },
  searchCard: {
    flex: 1,
    flexDirection: "row",
    borderRadius: 8,
    backgroundColor: color.light,
    boxShadow: shadows.floating,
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
    boxShadow: shadows.floating,
  },
  visit: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    height: CURRENT_VISIT_BTN,
    paddingHorizontal: 12,
    borderRadius: 8,
    backgroundColor: color.success,
  },
  visitText: { flex: 1, fontSize: 14, lineHeight: 18, fontWeight: "bold" },
  onGreen: { color: color.dark },
  accuracy: { flexShrink: 1, fontSize: 13, color: color.grey_600 },
})
