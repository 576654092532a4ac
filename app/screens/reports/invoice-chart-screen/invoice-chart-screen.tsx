import { observer } from "mobx-react-lite"
import { useEffect, useRef } from "react"
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { ActionSheet } from "../../../components/action-sheet"
import { useBackOnline } from "../../../components/back-online"
import type { SheetHandle } from "../../../components/bottom-sheet"
import { Icon } from "../../../components/icon"
import { useLoading } from "../../../components/loading"
import { Pressable } from "../../../components/pressable"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { breakdowns, periods } from "../../../models/reports-store/periods"
import { color } from "../../../theme"
import { showToast } from "../../../utils"
import { Waiting } from "../waiting"
import { Report } from "./report"

type Opener = Pick<SheetHandle, "show">

/** The representative's own sales of a period, as charts and tables. */
export const InvoiceChartScreen = observer(function InvoiceChartScreen() {
  const { networkInfoStore, reportsStore } = useStores()
  const { bottom } = useSafeAreaInsets()
  const periodSheet = useRef<Opener>(null)
  const breakdownSheet = useRef<Opener>(null)

  const tellFailure = () =>
    showToast(
      translate(networkInfoStore.isConnected ? "common.errorOccurredTryAgain" : "netInfo.poorConnection"),
      null,
      2000,
      "danger",
    )
  const { isLoading, load } = useLoading(true)
  const split = useLoading()

  const open = async () => {
    // Sets the representative whose sales are requested; without it there are no figures.
    await reportsStore.setupReportStore()
    await reportsStore.handelReportUpdateDuration(0)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useEffect(() => {
    void load(open, undefined, tellFailure)
    return () => reportsStore.resetStore()
  }, [])
  useBackOnline(() => {
    if (Object.keys(reportsStore.invoicesSummary).length === 0) void load(open, undefined, tellFailure)
  })

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="salesReprotScreen.invoiceCharts">
        <Pressable role="button" onPress={() => periodSheet.current?.show()} style={styles.period}>
          <Text tx={`clientBalanceScreen.${reportsStore.durationState}` as TxKey} style={styles.periodText} />
          <Icon name="filter" size={20} color={color.grey_600} />
        </Pressable>
      </ScreenHeader>
      {isLoading ? (
        <Waiting tx="salesReprotScreen.loadingOrders" />
      ) : (
        <Report
          bottom={bottom}
          isSplitLoading={split.isLoading}
          onBreakdown={() => breakdownSheet.current?.show()}
        />
      )}
      <ActionSheet
        actionSheetRef={periodSheet}
        title={translate("clientBalanceScreen.selectPeriod")}
        options={[
          ...periods.map(({ name }) => translate(`clientBalanceScreen.${name}`)),
          translate("common.cancel"),
        ]}
        cancelButtonIndex={periods.length}
        destructiveButtonIndex={periods.length}
        onPress={(index) => {
          if (index < periods.length)
            void load(() => reportsStore.handelReportUpdateDuration(index), undefined, tellFailure)
        }}
      />
      <ActionSheet
        actionSheetRef={breakdownSheet}
        title={translate("salesReprotScreen.salesByCategory")}
        options={[...breakdowns.map(({ label }) => label), translate("common.cancel")]}
        cancelButtonIndex={breakdowns.length}
        destructiveButtonIndex={breakdowns.length}
        onPress={(index) => {
          if (index < breakdowns.length)
            void split.load(() => reportsStore.getSalesByCategory(index), undefined, tellFailure)
        }}
      />
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  period: { flexDirection: "row", alignItems: "center", gap: 4, minHeight: 48, paddingHorizontal: 10 },
  periodText: { fontSize: 13 },
})
