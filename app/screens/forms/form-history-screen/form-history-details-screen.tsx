import { type RouteProp, useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useEffect, useRef, useState } from "react"
import { StyleSheet, useWindowDimensions, View } from "react-native"
import { ActionSheet } from "../../../components/action-sheet"
import { DelayedInput } from "../../../components/delayed-input"
import { Icon } from "../../../components/icon"
import { IconButton } from "../../../components/icon-button"
import { useNavigation } from "../../../components/navigating"
import { PagedList } from "../../../components/paged-list"
import { useScreenClient } from "../../../components/screen-client"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { color } from "../../../theme"
import {
  getFormattedDate,
  getLast3MonthsDuration,
  getLast6MonthsDuration,
  getLastMonthDuration,
  getLastWeekDuration,
  getThisDayDuration,
  getThisMonthDuration,
  getThisWeekDuration,
  getYesterdayDuration,
  showTryAgain,
} from "../../../utils"
import { ColoredHeader } from "./colored-header"
import { FormHistoryItem } from "./form-history-item"

type Result = RootStore["formStore"]["formsHistory"][number]

const periods = [
  { tx: "dateTimeFilters.today", range: getThisDayDuration },
  { tx: "dateTimeFilters.yesterday", range: getYesterdayDuration },
  { tx: "dateTimeFilters.thisWeek", range: getThisWeekDuration },
  { tx: "dateTimeFilters.lastWeek", range: getLastWeekDuration },
  { tx: "dateTimeFilters.thisMonth", range: getThisMonthDuration },
  { tx: "dateTimeFilters.lastMonth", range: getLastMonthDuration },
  { tx: "dateTimeFilters.last3Months", range: getLast3MonthsDuration },
  { tx: "dateTimeFilters.last6Months", range: getLast6MonthsDuration },
] as const
const thisMonth = 4

type Params = {
  formHistoyId: string
  formHistoryName: string
  formHistoryColor: string
  fromClient: boolean | null
}

/** The submitted results of one form, from the selected client or from all. */
export const FormHistoryDetailsScreen = observer(function FormHistoryDetailsScreen() {
  const { navigate } = useNavigation()
  const { formHistoyId, formHistoryName, formHistoryColor, fromClient } =
    useRoute<RouteProp<{ route: Params }>>().params
  const { bluetoothManger, formStore, mapStore, representativeStore } = useStores()
  const { width } = useWindowDimensions()
  const sheet = useRef<{ show(): void }>(null)
  // `time` is the key of the list, so that choosing the same period again reloads it, too.
  const [chosen, setChosen] = useState({ period: thisMonth, time: 0 })
  useScreenClient()
  useEffect(() => formStore.resetFormsHistory, [formStore])

  const client = typeof fromClient === "boolean" ? mapStore.selectedClient?.client_id : undefined
  const load = async (page: string | null) => {
    const { from, to } = periods[chosen.period]!.range()
    await formStore.getFormsHistory(
      client ?? null,
      formHistoyId,
      representativeStore.repData.id,
      from,
      to,
      page,
    )
  }
  const begin = () => load("")
  // If a later page fails, the results that are shown stay.
  const isUnknown = formStore.hasError && formStore.fullFormsHistory.length === 0

  const open = (result: Result) => {
    // A result has only the client's name, which may have changed since, so the client is added.
    formStore.updateSelectedFormHistory({ ...result, ...(client && { client }) })
    // The receipt shows the name of the form.
    formStore.updateSelectedFormData({ formId: formHistoyId, formTitle: formHistoryName })
    navigate("printFormScreen")
  }

  return (
    <View style={styles.screen}>
      <ColoredHeader title={formHistoryName} />
      <View style={styles.bar}>
        <IconButton
          icon="filter"
          label={translate("clientBalanceScreen.selectPeriod")}
          onPress={() => sheet.current?.show()}
        />
        <View style={styles.search}>
          <DelayedInput
            placeholder={translate("formHistoryScreen.searchByClientName")}
            textStyle={width < 360 && styles.narrow}
            minLength={1}
            delayTimeout={500}
            onChangeText={formStore.searchFormsHistory}
          />
        </View>
      </View>
      <PagedList
        key={chosen.time}
        data={formStore.formsHistory}
        keyExtractor={({ _id }) => _id}
        renderItem={({ item }) => (
          <FormHistoryItem
            title={item.serial_number?.formatted ?? ""}
            backgroundColor={formHistoryColor}
            clientName={item.client_name}
            date={getFormattedDate(item.time, "YYYY-MM-DD")}
            onPress={() => open(item)}
            handlePrintPress={() => !bluetoothManger.isSending && open(item)}
            disabeld={() => bluetoothManger.isSending}
          />
        )}
        onOpen={begin}
        onRefresh={begin}
        onMore={async () => {
          if (formStore.formsHistory.length === 0) return
          await load(formStore.nextPageUrl)
          if (formStore.hasError) showTryAgain()
        }}
        loadingTx="common.loading"
        empty={
          <View style={styles.empty}>
            <Icon
              name={isUnknown ? "cloud-offline-outline" : "hourglass-outline"}
              size={64}
              color={color.grayChateau}
            />
            <Text style={styles.emptyText}>
              {isUnknown ? formStore.errorMessage : translate("formHistoryScreen.youHaveNo")}
            </Text>
          </View>
        }
      />
      <ActionSheet
        actionSheetRef={sheet}
        title={translate("clientBalanceScreen.selectPeriod")}
        options={[...periods.map(({ tx }) => translate(tx)), translate("common.cancel")]}
        cancelButtonIndex={periods.length}
        destructiveButtonIndex={periods.length}
        onPress={(period) => periods[period] && setChosen({ period, time: Date.now() })}
      />
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  bar: { flexDirection: "row", alignItems: "center", paddingStart: 4, paddingEnd: 12 },
  search: { flex: 1 },
  // Smaller than usual, since the placeholder is long.
  narrow: { fontSize: 13 },
  empty: { alignItems: "center", gap: 16, padding: 48 },
  emptyText: { fontSize: 16, textAlign: "center" },
})
