/*
 * A bar at the bottom of the client's screen reads the running visit from the visit store and
 * shows its elapsed time beside a button that ends it. It compares the client of the visit with
 * the one selected in the map store, and renders nothing when they differ. Ending runs through
 * `useEndOfVisit`, which is given the way back to the previous screen.
 */
import { observer } from "mobx-react-lite"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { useEndOfVisit } from "../../../../components/end-of-visit"
import { Icon } from "../../../../components/icon"
import { useNavigation } from "../../../../components/navigating"
import { Pressable } from "../../../../components/pressable"
import { Text } from "../../../../components/text"
import { VisitTimer } from "../../../../components/visit-timer"
import { useStores } from "../../../../models"
import { color } from "../../../../theme"
import { msToTime } from "../../../../utils"

const green = "rgb(76,217,100)"

/**
 * The height without the inset of the device. With 50 here, lists keep 64 free, and they add the
 * bottom inset themselves, as the bar does.
 */
const height = 50
/** The free space below the last row of a list, so that it can be scrolled above the bar. */
export const ROOM_FOR_FOOTER = height + 14

/** Shows that a visit is running, with the button that ends it. */
export const Footer = observer(function Footer() {
  const { bottom } = useSafeAreaInsets()
  const { mapStore, salesStore, visitStore } = useStores()
  const navigation = useNavigation()
  const { _handleEndVisit, feedbackOptions } = useEndOfVisit(() => navigation.goBack())
  const { visitClient, visitTime } = visitStore.currentVisitData
  // This return has to stay below the hooks, because React needs the same hooks in the same order
  // at each render.
  if (!visitTime || visitClient?.id !== mapStore.selectedClient?.client_id) return null

  // Either store can hold the button: a second press is refused while the visit store is loading
  // or an invoice is being submitted.
  const isBusy = visitStore.isLoading || salesStore.loadingSubmitInvoice
  return (
    <View style={[styles.bar, { minHeight: height + bottom, paddingBottom: bottom }]}>
      <Icon name="time" size={28} color={color.light} />
      <View style={styles.texts}>
        <Text tx="activitiesTab.activeVisit" style={styles.label} />
        <VisitTimer
          visitTime={visitTime}
          fullTime={msToTime(Date.now() - Number(visitTime))}
          style={styles.time}
        />
      </View>
      <Pressable
        role="button"
        disabled={isBusy}
        aria-busy={isBusy}
        onPress={() => _handleEndVisit()}
        hitSlop={5}
        style={styles.button}
      >
        {isBusy ? (
          <ActivityIndicator size="small" color={green} />
        ) : (
          <Text tx="activitiesTab.endVisit" style={styles.buttonText} />
        )}
      </Pressable>
      {feedbackOptions}
    </View>
  )
})

const styles = StyleSheet.create({
  bar: {
    flexDirection: "row",
    alignItems: "center",
    gap: 10,
    paddingHorizontal: 16,
    backgroundColor: green,
  },
  texts: { flex: 1 },
  label: { fontSize: 13, lineHeight: 18 },
  time: { lineHeight: 22, color: color.dark },
  button: {
    alignItems: "center",
    justifyContent: "center",
    minWidth: 120,
    height: 44,
    paddingHorizontal: 16,
    borderRadius: 8,
    backgroundColor: color.light,
  },
  buttonText: { fontSize: 15, fontWeight: "bold" },
})
