import { observer } from "mobx-react-lite"
import { SectionList, StyleSheet } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { avatarColorOf } from "../../../components/client-avatar"
import { NoData } from "../../../components/no-data"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { PlansItems, type Trip } from "./plans-items"

/** Today's planned visits, grouped by route. */
export const Journey = observer(function Journey({
  onChoose,
}: {
  onChoose: (client: Trip["client"]) => void
}) {
  const { mapStore, plansStore, visitStore } = useStores()
  const { bottom } = useSafeAreaInsets()
  const { showNearByClients } = mapStore
  const activeTrip = visitStore.currentVisitData.visitClient?.id ?? "0"

  const _renderTrips = (trips: readonly Trip[]) =>
    showNearByClients
      ? [...trips].sort((one, other) => (one.client.distance ?? 0) - (other.client.distance ?? 0))
      : trips
  const sections = plansStore.todayPlans
    .filter(({ trips }) => trips.length > 0)
    .map(({ routeName, trips }) => ({
      title: routeName === "unRouted" ? translate("searchScreen.clients") : routeName,
      data: _renderTrips(trips),
    }))

  return (
    <SectionList
      sections={sections}
      keyExtractor={({ _id }) => _id}
      renderSectionHeader={({ section }) => (
        <Text role="heading" style={styles.heading}>
          {section.title}
        </Text>
      )}
      renderItem={({ item }) => (
        <PlansItems
          trip={item}
          activeTrip={activeTrip}
          showNearByClients={showNearByClients}
          avatarColor={avatarColorOf(item.client.name)}
          handlePressClient={() => onChoose(item.client)}
        />
      )}
      ListEmptyComponent={<NoData noDataText={translate("searchScreen.noPlans")} />}
      stickySectionHeadersEnabled={false}
      contentContainerStyle={[styles.content, { paddingBottom: bottom + 8 }]}
    />
  )
})

const styles = StyleSheet.create({
  content: { flexGrow: 1, paddingTop: 8 },
  heading: { paddingHorizontal: 16, paddingVertical: 10, fontSize: 16, fontWeight: "bold" },
})
