import { observer } from "mobx-react-lite"
import {
  type ComponentProps,
  useCallback,
  useDeferredValue,
  useEffect,
  useMemo,
  useRef,
  useState,
} from "react"
import { StyleSheet, View } from "react-native"
import { Calendar } from "../../../components/calendar"
import { ROOM_FOR_FLOATING_BUTTON } from "../../../components/floating-button"
import { useNavigation, useToday } from "../../../components/navigating"
import { NoRecords, named, RecordList, useSearch } from "../../../components/record-list"
import { TabView } from "../../../components/tab-view"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useShown, useStores } from "../../../models"
import { ordersOfTab } from "../../../models/service-store/work-orders"
import { color, tailwindPalette, typography } from "../../../theme"
import { confirmed, reporting } from "../../../utils"
import { CreateButton } from "../create-button"
import { EmptyWorkOrderIcon } from "../empty-states"
import { TabAction, useTabActions } from "../tab-actions"
import { useNews } from "../use-news"
import { useOpening } from "../use-opening"
import { dayInWords } from "./day-in-words"
import { StatusSheet, type StatusSheetHandle } from "./status-sheet"
import { type Entry, WorkOrderRow } from "./work-order-row"

/** The work orders of the representative, as a list and in a calendar. An admin sees those of everyone. */
export const WorkOrdersScreen = observer(function WorkOrdersScreen() {
  const navigation = useNavigation()
  const { authStore, representativeStore, serviceStore, visitStore } = useStores()
  const { tabIndex, workOrders, workOrdersMarkedDates: marks } = serviceStore
  /** The tab whose orders the store holds. */
  const [readTab, setReadTab] = useState<number>()
  const today = useToday()
  const [day, setDay] = useState(today)
  useEffect(() => setDay(today), [today])
  const [isSearching, setIsSearching] = useState(false)
  const [isCalendarOn, setIsCalendarOn] = useState(false)
  // Deferred, so that drawing its many days doesn't delay the next touch.
  const hasCalendar = useDeferredValue(isCalendarOn)
  const statusSheet = useRef<StatusSheetHandle>(null)

  useNews(serviceStore.getChangedWorkOrders)
  const { asked, ...search } = useSearch()
  // A text in the closed search field must not filter the list.
  const searched = isSearching ? asked : ""
  useShown(async () => {
    await reporting("reading work orders", () =>
      serviceStore.getWorkOrders(ordersOfTab(tabIndex), named(searched)),
    )
    setReadTab(tabIndex)
  }, [tabIndex, searched])
  useShown(
    () =>
      isCalendarOn &&
      reporting("reading the calendar of work orders", () =>
        serviceStore.getWorkOrdersByGroupByDay("disabled = false AND due_date > 0"),
      ),
    [isCalendarOn],
  )

  const isFiltered = serviceStore.isAppliedFilters()
  useTabActions(
    <>
      <TabAction
        icon="calendar"
        tx="appDrawer.calendar"
        isOn={isCalendarOn}
        onPress={() => setIsCalendarOn(!isCalendarOn)}
      />
      <TabAction
        icon="search"
        tx="common.search"
        isOn={isSearching}
        onPress={() => {
          // The calendar has no search, so the search opens the list.
          setIsSearching(isCalendarOn || !isSearching)
          setIsCalendarOn(false)
        }}
      />
      <TabAction
        icon="filter"
        tx="workOrders.filters"
        hasDot={isFiltered}
        onPress={() => navigation.navigate("workOrdersFiltersScreen")}
      />
    </>,
    [isCalendarOn, isSearching, isFiltered],
  )

  const openRecord = useOpening()
  const open = useCallback(
    (_id: string) =>
      openRecord("workOrderDetailsScreen", (isAwaited) =>
        serviceStore.getWorkOrderById(_id, "offline", isAwaited),
      ),
    [openRecord, serviceStore],
  )
  const press = useCallback(
    async ({ _id, isPlanned }: Entry) => {
      const goesOn =
        !isPlanned ||
        (await confirmed({
          messageTx: "workOrders.plannedWorkOrderAlert",
          yesTx: "workOrders.goToLatestWorkOrder",
          noTx: "common.cancel",
        }))
      if (goesOn) await open(_id)
    },
    [open],
  )
  const pressStatus = useCallback((order: Entry) => statusSheet.current?.show(order), [])
  const { visitClient, workorder: visited } = visitStore.currentVisitData
  const renderRecord = useCallback(
    (order: Entry) => (
      <WorkOrderRow
        order={order}
        isVisited={order._id === visited}
        onPress={press}
        onPressStatus={pressStatus}
      />
    ),
    [visited, press, pressStatus],
  )

  const canCreate = !authStore.isLoginAsAdmin && representativeStore.repData.permissions.repCanCreateWorkorder
  const common = {
    renderRecord,
    question: JSON.stringify(serviceStore.workOrdersFilters),
    onRefresh: serviceStore.refreshWorkOrders,
    roomBelow: canCreate ? ROOM_FOR_FLOATING_BUTTON : 0,
  }
  // During a visit, only its client's orders are listed. The name explains why the others are missing.
  const whose = visitClient && (
    <Text role="heading" numberOfLines={1} style={styles.band}>
      {visitClient.name}
    </Text>
  )
  const listOf = (tab: number) => (
    <RecordList
      {...common}
      header={whose}
      records={readTab === tab ? workOrders : []}
      created={tab === 0 ? "create-workorder" : undefined}
      isLoading={serviceStore.isLoading || readTab !== tab}
      search={isSearching ? { ...search, placeholderTx: "workOrders.searchWorkorders" } : undefined}
      empty={<NoRecords Drawing={EmptyWorkOrderIcon} tx="workOrders.emptyData" />}
    />
  )

  const markedDates = useMemo(
    () => ({
      ...marks,
      [day]: { ...marks[day], selected: true, marked: true, selectedColor: color.darkPurple },
    }),
    [marks, day],
  )

  return (
    <View style={styles.screen}>
      <TabView
        tabs={[
          { key: "todo", title: translate("workOrders.todo").toUpperCase(), scene: listOf(0) },
          { key: "done", title: translate("workOrders.done").toUpperCase(), scene: listOf(1) },
        ]}
        index={tabIndex}
        onIndexChange={serviceStore.updateTabIndex}
      />
      {hasCalendar && (
        <View style={styles.calendar}>
          <RecordList
            {...common}
            records={serviceStore.groupByWorkOrders[day] ?? []}
            isLoading={serviceStore.isLoading}
            empty={<NoRecords tx="workOrders.emptyWorkOrdersCalendar" />}
            header={
              <>
                {whose}
                <Calendar
                  current={day}
                  markingType="multi-dot"
                  markedDates={markedDates as ComponentProps<typeof Calendar>["markedDates"]}
                  theme={{ todayTextColor: color.darkPurple }}
                  onDayPress={({ dateString }) => setDay(dateString)}
                />
                <Text role="heading" style={styles.band}>
                  {dayInWords(day)}
                </Text>
              </>
            }
          />
        </View>
      )}
      {canCreate && <CreateButton onPress={() => navigation.navigate("createWorkOrderScreen")} />}
      <StatusSheet ref={statusSheet} />
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  calendar: { ...StyleSheet.absoluteFill, backgroundColor: color.background },
  band: {
    padding: 12,
    fontFamily: typography.bold,
    textAlign: "center",
    backgroundColor: tailwindPalette.gray[100],
  },
})
