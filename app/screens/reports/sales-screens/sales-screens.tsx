import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { ActivityMenu, type MenuEntry } from "../../../components/activity-menu"
import { IconButton } from "../../../components/icon-button"
import { Loading, useLoading } from "../../../components/loading"
import { ScreenHeader } from "../../../components/screen-header"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"

const activiteItems: readonly MenuEntry[] = [
  {
    name: "Sales",
    title: "SalesScreen.salesActivity.transfers.title",
    routeName: "salesTransferScreen",
    iconName: "swap-horizontal",
    iconBoxColor: color.salesTransferLoad,
  },
  {
    name: "Basic",
    title: "salesReprotScreen.reports",
    routeName: "salesReportsScreen",
    iconName: "stats-chart",
    iconBoxColor: color.salesOrder,
  },
]

/** The sales tasks that need no client, and the button that updates prices and stock. */
export const SalesScreens = observer(function SalesScreens() {
  const { networkInfoStore, salesStore } = useStores()
  const { isLoading, load } = useLoading()

  const sync = () =>
    load(async () => {
      // After a partial failure, the received records are used, and the next press fetches the rest.
      const isComplete = await salesStore.syncSales().catch(() => false)
      if (!isComplete) throw new Error("cannot-connect")
    })

  return (
    <View style={styles.screen}>
      <ScreenHeader hasMenu titleTx="SalesScreen.headerTitle">
        <IconButton
          icon="sync"
          color={color.primary}
          label={translate("SalesScreen.salesSync")}
          disabled={!networkInfoStore.isConnected || isLoading}
          onPress={sync}
          style={styles.sync}
        />
      </ScreenHeader>
      <ActivityMenu entries={activiteItems} />
      <Loading modalVisible={isLoading} translateKey="SalesScreen.salesSync" animation="pulse" />
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  sync: { marginEnd: 8 },
})
