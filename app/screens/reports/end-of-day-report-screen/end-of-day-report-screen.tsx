/*
 * Shows the end-of-day report of one day, with a picker for another day. Opening the screen clears
 * the stored report and asks for today's; a chosen day is asked for in the same way, and the
 * answer is read from `reportsStore`, which the observers follow. While loading, a waiting view
 * takes the place of the report. Within the report, the scroll position is turned into a step of
 * rows that tells the inventory table which part to draw.
 */
import dayjs from "dayjs"
import { observer } from "mobx-react-lite"
import { useEffect, useRef, useState } from "react"
import { ScrollView, StyleSheet, useColorScheme, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { useBackOnline } from "../../../components/back-online"
import { DateTimePicker } from "../../../components/date-time-picker"
import { IconButton } from "../../../components/icon-button"
import { useLoading } from "../../../components/loading"
import { Notice } from "../../../components/notice-screen"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { dayText } from "../../../utils"
import { Waiting } from "../waiting"
import { FinancialTable } from "./financial-table"
import { InventoryTable, stepAt } from "./inventory-table"

/** The representative's money and stock movements of one day: today, until another day is chosen. */
export const EndOfDayReportScreen = observer(function EndOfDayReportScreen() {
  const { reportsStore } = useStores()
  // These two answer different questions: the status tells whether there is a report to show, the
  // date whether there was an answer at all. The notice below needs both to tell an empty day from
  // a poor connection.
  const { EndOfDayStatus, endOfDayDate } = reportsStore
  const [isPickerOpen, setIsPickerOpen] = useState(false)
  const isDark = useColorScheme() === "dark"
  const { isLoading, load } = useLoading(true)
  // The single way to a report, for the opening, the returning network and the picker, so that all
  // of them go through `load`.
  const ask = (day: string) => load(() => reportsStore.getEndOfDayReport(day))

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useEffect(() => {
    // If the new report couldn't be loaded, an older one of the same day would be taken for it.
    reportsStore.forgetEndOfDay()
    void ask(dayText())
  }, [])
  useBackOnline(() => {
    // Asks only if there is no report date yet. Otherwise a returning network would replace the
    // report of a chosen day with today's.
    if (!endOfDayDate) void ask(dayText())
  })

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="endOfDayReportScreen.endofDayReport">
        <IconButton
          icon="filter"
          label={translate("dateTimePicker.pickDate")}
          onPress={() => setIsPickerOpen(true)}
        />
      </ScreenHeader>
      {isLoading ? (
        <Waiting tx="endOfDayReportScreen.loadingReports" />
      ) : (
        <>
          {/* The day of the shown report. */}
          {!!endOfDayDate && <Text style={styles.day}>{endOfDayDate}</Text>}
          {EndOfDayStatus ? (
            <Report />
          ) : (
            <Notice icon="document-text-outline">
              {/* Without an answer, it isn't known whether there is a report. */}
              <Text tx={endOfDayDate ? "endOfDayReportScreen.noReports" : "netInfo.poorConnection"} />
            </Notice>
          )}
        </>
      )}
      <DateTimePicker
        usePickerOnly
        closeAfterConfirm
        showDatePicker={isPickerOpen}
        hidePicker={() => setIsPickerOpen(false)}
        date={endOfDayDate ? dayjs(endOfDayDate).toDate() : undefined}
        onConfirm={(day) => day && void ask(dayText(dayjs(day)))}
        isDarkModeEnabled={isDark}
      />
    </View>
  )
})

/**
 * Holds the scroll state apart from the screen, so that scrolling doesn't redraw the header and
 * the picker. It is unmounted while a report loads, so the next report starts at step 0 again.
 */
const Report = observer(function Report() {
  const { endOfDayFinancial, endOfDayInventory } = useStores().reportsStore
  const { bottom } = useSafeAreaInsets()
  // Where the table begins within the scrolled content. It is a ref because only the scroll
  // handler reads it, and a new value needs no redraw.
  const tableTop = useRef(0)
  // The step of rows, not the distance: with rows 44 high and 20 rows to a step, it changes once
  // in 880 points. Scroll events in between set the same number, and the memoized table isn't
  // drawn again. At 2000 points below the table's top the step is 2.
  const [at, setAt] = useState(0)
  return (
    <ScrollView
      scrollEventThrottle={32}
      onScroll={({ nativeEvent }) => setAt(stepAt(nativeEvent.contentOffset.y - tableTop.current))}
      contentContainerStyle={{ paddingBottom: bottom + 24 }}
    >
      <Text role="heading" tx="endOfDayReportScreen.financalEODReport" style={styles.heading} />
      <FinancialTable financial={endOfDayFinancial} />
      <Text role="heading" tx="endOfDayReportScreen.InventoryEODReport" style={styles.heading} />
      <View
        onLayout={({ nativeEvent }) => {
          // Measured again whenever the layout changes, since the financial table above can grow.
          // Before the page reaches the table, the difference in the scroll handler is negative,
          // which `stepAt` turns into 0.
          tableTop.current = nativeEvent.layout.y
        }}
      >
        <InventoryTable rows={endOfDayInventory} at={at} />
      </View>
    </ScrollView>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  day: { paddingHorizontal: 16, paddingBottom: 8, fontSize: 15, color: color.grey_600 },
  heading: { paddingTop: 24, paddingBottom: 12, paddingHorizontal: 16, fontSize: 17, fontWeight: "bold" },
})
