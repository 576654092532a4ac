import { useFocusEffect } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useCallback, useEffect, useRef, useState } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { BlockUiOverlay } from "../../../components/block-ui-overlay"
import { FloatingButton, ROOM_FOR_FLOATING_BUTTON } from "../../../components/floating-button"
import { BackButton } from "../../../components/header-controls"
import { Icon } from "../../../components/icon"
import { useLoading } from "../../../components/loading"
import { LongList } from "../../../components/long-list"
import { useNavigation } from "../../../components/navigating"
import { NoData } from "../../../components/no-data"
import { Pressable } from "../../../components/pressable"
import { useSending } from "../../../components/sending"
import { Text } from "../../../components/text"
import { TextInputSearch } from "../../../components/text-input-search"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { endsTyping } from "../../../platform/typing"
import { color } from "../../../theme"
import { followingUp } from "../../../utils"
import { MultiSelectedClient } from "./multi-selected-client"

/** Selects the clients to add to a day of the calendar. */
export const MultipleSelectClientsCalendar = observer(function MultipleSelectClientsCalendar() {
  const navigation = useNavigation()
  const { top, bottom } = useSafeAreaInsets()
  const { calendarStore, mapStore, tagStore } = useStores()
  const { allClients, nextPage, selectedCalendarDay, totalPages } = calendarStore
  const [text, setText] = useState("")
  const { isLoading, load } = useLoading(true)
  const { isSending, send } = useSending()
  const isBusy = isLoading || isSending

  const latestText = useRef(text)
  latestText.current = text
  // On each focus, since a filter may have been chosen on the screen above.
  useFocusEffect(
    useCallback(() => {
      void load(() => calendarStore.searchClients(latestText.current))
    }, [calendarStore, load]),
  )
  useEffect(() => () => tagStore.resetSelectedTags(), [tagStore])

  const submit = () =>
    send(async () => {
      await calendarStore.submitCalendarSelectedClients()
      await followingUp("reading the calendar", () =>
        calendarStore.getNewJourneyToCalendar(selectedCalendarDay),
      )
      return navigation.goBack
    })

  return (
    <View style={styles.screen}>
      <View style={[styles.header, { paddingTop: top }]}>
        <BackButton style={styles.light} />
        <Pressable
          role="button"
          onPress={() =>
            navigation.navigate("multiSelectTagsScreen", {
              segments: ["area", "client", "speciality"],
            })
          }
          style={styles.filter}
        >
          <Icon name="filter" size={20} color={color.light} />
          <Text tx="calendar.filter" style={styles.filterText} />
        </Pressable>
        <View style={styles.side} />
      </View>
      <View style={styles.search}>
        <TextInputSearch
          placeholder={translate("common.search")}
          value={text}
          onChangeText={(term) => {
            setText(term)
            void calendarStore.searchClients(term)
          }}
        />
      </View>
      {allClients.length === 0 && !isBusy ? (
        <NoData noDataText={translate("calendar.noClients")} />
      ) : (
        <LongList
          data={allClients}
          question={`${text} ${JSON.stringify([tagStore.selectedTags, tagStore.selectedSpecialities])}`}
          keyExtractor={({ client_id }) => client_id}
          renderItem={({ item }) => (
            <MultiSelectedClient
              client={item}
              showNearByClients={mapStore.showNearByClients}
              onPress={calendarStore.toggleClient}
            />
          )}
          onEndReachedThreshold={0.5}
          onEndReached={() => {
            if (nextPage <= totalPages) void calendarStore.searchClients(text, nextPage)
          }}
          ListFooterComponent={
            nextPage <= totalPages ? (
              <ActivityIndicator size="large" color={color.orangeColor} style={styles.more} />
            ) : null
          }
          {...endsTyping}
          contentContainerStyle={{ paddingBottom: ROOM_FOR_FLOATING_BUTTON + bottom }}
        />
      )}
      <FloatingButton
        iconName="checkmark"
        iconType="Ionicons"
        color={color.orangeColor}
        label={translate("common.submit")}
        onPress={() => submit()}
      />
      {isBusy && (
        <BlockUiOverlay>
          <ActivityIndicator size="large" color={color.light} />
        </BlockUiOverlay>
      )}
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  header: {
    flexDirection: "row",
    alignItems: "flex-end",
    minHeight: 90,
    paddingBottom: 4,
    backgroundColor: color.ebonyClay,
  },
  light: { color: color.light },
  // As wide as the back button, so that the filter is in the middle.
  side: { width: 56 },
  filter: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 8,
    height: 48,
  },
  filterText: { fontSize: 17, fontWeight: "bold", color: color.light },
  search: { flexDirection: "row", padding: 12 },
  more: { padding: 16 },
})
