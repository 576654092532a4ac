import dayjs from "dayjs"
import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { FlatList, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { namesOf } from "../../../components/calendar"
import { FloatingButton, ROOM_FOR_FLOATING_BUTTON } from "../../../components/floating-button"
import { HeaderIconBtn } from "../../../components/header-controls"
import { Icon } from "../../../components/icon"
import { ImageViewer } from "../../../components/image-viewer"
import { Loading, useLoading } from "../../../components/loading"
import { useNavigation, useToday } from "../../../components/navigating"
import { useScreenClient } from "../../../components/screen-client"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { TextInputSearch } from "../../../components/text-input-search"
import { WeekStrip } from "../../../components/week-strip"
import { translate } from "../../../i18n"
import { type RootStore, useShown, useStores } from "../../../models"
import { color } from "../../../theme"
import { isolated } from "../../../utils"
import { dayText } from "../../../utils/dates"
import { ReminderCard } from "./reminder-card"

type Reminder = RootStore["reminderStore"]["selectedReminders"][number]

/** For another day than today, the list shows the reminders that are valid at the beginning of that day. */
const momentOf = (day: string) => (day === dayText() ? Date.now() : dayjs(day).startOf("day").valueOf())

/** The reminders about the selected client, day by day. */
export const ReminderScreen = observer(function ReminderScreen() {
  const navigation = useNavigation()
  const { mapStore, reminderStore } = useStores()
  const { bottom } = useSafeAreaInsets()
  const today = useToday()
  const [day, setDay] = useState(today)
  useEffect(() => setDay(today), [today])
  /** Undefined while the search is closed. */
  const [search, setSearch] = useState<string>()
  const { isLoading, load } = useLoading()
  const [picture, setPicture] = useState<string>()
  useScreenClient()

  useShown(
    () => reminderStore.searchForReminderName(momentOf(day), search ?? "").catch(() => {}),
    [day, search],
  )
  useEffect(() => reminderStore.clearReminder, [reminderStore])

  const selectDay = (chosen: string) => {
    setDay(chosen)
    void reminderStore.getClientReminders(false, dayjs(chosen).startOf("day").valueOf())
  }
  const sync = () => load(reminderStore.syncReminders)
  const view = async (reminder: Reminder) => {
    await reminderStore.ViewReminder(reminder).catch(() => {})
    navigation.navigate("addReminderScreen", { type: "edit" })
  }

  const isSearching = search !== undefined
  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="reminderScreen.reminders">
        {HeaderIconBtn(
          () => setSearch(isSearching ? undefined : ""),
          isSearching ? "close" : "search",
          "Ionicons",
          "RIGHT",
          styles.icon,
          translate(isSearching ? "common.close" : "common.search"),
        )}
        {HeaderIconBtn(() => sync(), "sync", "Ionicons", "RIGHT", styles.icon)}
      </ScreenHeader>
      {isSearching && (
        <View style={styles.search}>
          <TextInputSearch placeholder={translate("common.search")} value={search} onChangeText={setSearch} />
        </View>
      )}
      <WeekStrip key={today} selected={day} onSelect={selectDay} />
      <View style={styles.heading}>
        <Text role="heading" style={styles.client}>
          {`${translate("reminderScreen.screenTitle")}${isolated(mapStore.selectedClient?.name ?? "")}`}
        </Text>
        <Text>{dateLine(day)}</Text>
      </View>
      <FlatList
        data={reminderStore.selectedReminders}
        keyboardShouldPersistTaps="handled"
        keyExtractor={({ _id }) => _id}
        renderItem={({ item }) => (
          <ReminderCard reminder={item} onPress={() => view(item)} onPicturePress={setPicture} />
        )}
        ListEmptyComponent={
          <View style={styles.empty}>
            <Icon
              type="MaterialCommunityIcons"
              name="calendar-remove-outline"
              size={56}
              color={color.grayChateau}
            />
            <Text tx="reminderScreen.noReminders" />
          </View>
        }
        contentContainerStyle={[styles.list, { paddingBottom: ROOM_FOR_FLOATING_BUTTON + bottom }]}
      />
      <FloatingButton
        iconName="add"
        iconType="Ionicons"
        color={color.carrotOrange}
        label={translate("reminderScreen.addReminder")}
        onPress={() => navigation.navigate("addReminderScreen")}
      />
      <ImageViewer
        isVisible={picture !== undefined}
        images={picture ? [picture] : []}
        onClose={() => setPicture(undefined)}
      />
      <Loading
        modalVisible={isLoading}
        translateKey="SalesScreen.salesSync"
        iconType="Ionicons"
        iconName="cloud-download-outline"
        animation="pulse"
      />
    </View>
  )
})

const dateLine = (day: string) => {
  const date = dayjs(day)
  const weekday = namesOf("weekday", "short", 7)[date.day()]
  const month = namesOf("month", "long", 12)[date.month()]
  return `${weekday}, ${date.format("DD")} ${month}`
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  icon: { fontSize: 24 },
  search: { flexDirection: "row", paddingHorizontal: 16 },
  heading: { paddingHorizontal: 16, paddingVertical: 8 },
  client: { fontSize: 16, fontWeight: "bold" },
  list: { flexGrow: 1, gap: 12, padding: 16, paddingTop: 4 },
  empty: { flex: 1, alignItems: "center", justifyContent: "center", gap: 12 },
})
