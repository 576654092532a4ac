/*
 * Shows a strip of days with the plan of the selected day below it, and lets clients be added or
 * removed. The selected day and its plan live in calendarStore, which the sheet for deletion
 * shares. A change of day is written to the store first, and with a network the plan is then read
 * through load. A press on a client reads the calendar entry before the sheet opens, and a
 * deletion leads back to the reading of the selected day.
 */
import dayjs from "dayjs"
import { observer } from "mobx-react-lite"
import { useEffect } from "react"
import { ActivityIndicator, SectionList, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { useBackOnline } from "../../../components/back-online"
import { namesOf } from "../../../components/calendar"
import { avatarColorOf } from "../../../components/client-avatar"
import { FloatingButton, ROOM_FOR_FLOATING_BUTTON } from "../../../components/floating-button"
import { useLoading, useStuck } from "../../../components/loading"
import { useNavigation, useToday } from "../../../components/navigating"
import { NoData } from "../../../components/no-data"
import { Pressable } from "../../../components/pressable"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { WeekStrip } from "../../../components/week-strip"
import { type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { showToast } from "../../../utils"
import { DeleteClients, showDeleteClients } from "./delete-clients"
import { PlansItems } from "./plans-items"

/**
 * The handlers return its result merely to stop on the same line.
 */
const refuse = (tx: TxKey, type: "danger" | "warning") => showToast(translate(tx), null, 1500, type)

/** The clients that the representative plans to visit on each day. */
export const CalendarScreen = observer(function CalendarScreen() {
  const navigation = useNavigation()
  const { calendarStore, networkInfoStore, representativeStore } = useStores()
  const { hasError, plan, plansList, selectedCalendarDay } = calendarStore
  const { assigned_plan, permissions } = representativeStore.repData
  const { isConnected } = networkInfoStore
  const { bottom } = useSafeAreaInsets()
  const { isLoading, load } = useLoading()
  const today = useToday()
  // The store can be loading without a call of load from this screen, so either flag counts as
  // reading.
  const isReading = isLoading || calendarStore.isLoading
  // Once this is true the loading cover is taken away, so that the list can be reached although
  // the reading hasn't ended.
  const isStuck = useStuck(isReading)

  // Serves the strip of days and the end of a deletion alike. In the second case the day is mostly
  // the same and the point is to read its plan again.
  const _onSelectDate = (day: string) => {
    // Set also without network, since clients are added to the selected day.
    calendarStore.updateSelectedCalendarDay(day)
    if (!isConnected) return refuse("common.unsupportedOffline", "warning")
    void load(() => calendarStore.getNewJourneyToCalendar(day))
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: when the screen opens, and on each new day
  useEffect(() => {
    // The store may still hold a day from an earlier visit to the screen, so the choice is set
    // back to today. The same happens when the date changes while the screen is open.
    calendarStore.updateSelectedCalendarDay(today)
    // The network isn't a dependency: if it is missing here, useBackOnline does the reading later,
    // for whatever day is selected by then.
    if (isConnected) void load(() => calendarStore.getNewJourneyToCalendar(today))
  }, [today])

  useBackOnline(() => {
    // A plan that is shown already isn't loaded again.
    if (!plan.build) void load(() => calendarStore.getNewJourneyToCalendar(selectedCalendarDay))
  })

  // The opening of the sheet is handed to load rather than called here, because the sheet reads
  // the entry from the store and would otherwise find the one before.
  const getCalendarById = (calendarId: string) =>
    load(() => calendarStore.getCalendarById(calendarId), showDeleteClients)

  // The checks run from the lasting obstacles to the passing one, and the first that fails is the
  // one that is told. Someone without an assigned plan who is also offline sees just the message
  // about the administrator.
  const _handleAddClientsToCalendar = () => {
    if (!assigned_plan) return refuse("calendar.contactAdministrator", "danger")
    if (!permissions.repCanAddCalendar) return refuse("calendar.youHaveNoPermissionToAddCalendar", "danger")
    if (!isConnected) return refuse("common.unsupportedOffline", "warning")
    navigation.navigate("multiSelectClientsCalendar")
  }

  // Turns the plan into sections. A value is either a plain list of clients, which gets the
  // general title, or a route with a name and its clients. Empty ones are dropped, so that no
  // heading stands without rows: a route "North" with two clients beside an empty unRouted gives
  // one section, titled "North".
  const sections = Object.entries(plansList).flatMap(([key, planned]) => {
    if (!planned) return []
    const [title, data] =
      "clients" in planned
        ? [planned.routeName, planned.clients]
        : [translate("searchScreen.clients"), planned]
    return data.length > 0 ? [{ key, title, data }] : []
  })

  // A row's key joins both ids, so a client who stands in two entries still has two keys. NoData
  // counts as unknown when no plan has been read and the screen is offline, has an error or is
  // reading. The button for adding is hidden for past days; it compares the days as text, so they
  // must be written year first and with a fixed width.
  return (
    <View style={styles.screen}>
      <ScreenHeader
        hasMenu
        title={namesOf("month", "long", 12)[dayjs(selectedCalendarDay).month()]}
        isTitleCentered
      />
      <WeekStrip key={today} selected={selectedCalendarDay} onSelect={_onSelectDate} />
      <View style={styles.plan}>
        <SectionList
          // A new key for each day, so that the list begins at its top.
          key={selectedCalendarDay}
          sections={sections}
          keyExtractor={({ _id, calendarId }) => `${calendarId} ${_id}`}
          renderSectionHeader={({ section }) => (
            <Text role="heading" style={styles.heading}>
              {section.title}
            </Text>
          )}
          renderItem={({ item: { calendarId, name } }) => (
            <Pressable
              role="button"
              disabled={!permissions.repCanEditCalendar}
              onPress={() => getCalendarById(calendarId)}
            >
              <PlansItems name={name ?? ""} avatarColor={avatarColorOf(name)} />
            </Pressable>
          )}
          // A planned day without clients has an empty list, which isn't the same as "no schedule".
          ListEmptyComponent={
            Object.keys(plansList).length ? null : (
              <NoData
                noDataText={translate("calendar.noSchedule")}
                isUnknown={!plan.build && (!isConnected || hasError || isReading)}
              />
            )
          }
          initialNumToRender={10}
          stickySectionHeadersEnabled={false}
          contentContainerStyle={[styles.list, { paddingBottom: ROOM_FOR_FLOATING_BUTTON + bottom }]}
        />
        {isReading && isConnected && !isStuck && (
          <View aria-busy style={styles.loading}>
            <ActivityIndicator size="large" color={color.orangeColor} />
            <Text tx="calendar.loading" style={styles.loadingText} />
          </View>
        )}
      </View>
      {selectedCalendarDay >= today && (
        <FloatingButton
          iconName="add"
          iconType="Ionicons"
          color={color.orangeColor}
          label={translate("clientDetails.addClient")}
          onPress={_handleAddClientsToCalendar}
        />
      )}
      {/* The representative may have chosen another day during the deletion. */}
      <DeleteClients onDeleted={() => _onSelectDate(calendarStore.selectedCalendarDay)} />
    </View>
  )
})

/**
 * The loading cover fills the whole plan area and has a solid background, so the former plan isn't
 * seen through it. The strip of days lies outside and stays usable.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  plan: { flex: 1 },
  loading: {
    ...StyleSheet.absoluteFill,
    alignItems: "center",
    justifyContent: "center",
    gap: 16,
    backgroundColor: color.background,
  },
  loadingText: { fontSize: 16 },
  heading: { paddingHorizontal: 16, paddingVertical: 10, fontSize: 16, fontWeight: "bold" },
  list: { flexGrow: 1 },
})
