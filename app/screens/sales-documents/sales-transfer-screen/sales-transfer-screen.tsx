import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { useReturn } from "../../../components/back-online"
import { Icon } from "../../../components/icon"
import { IconButton } from "../../../components/icon-button"
import { useNavigation } from "../../../components/navigating"
import { NoData } from "../../../components/no-data"
import { PagedList } from "../../../components/paged-list"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { showToast, showTryAgain } from "../../../utils"
import { TransfersItem } from "./transfers-item"

/** The van's past loads and unloads, and a button for the next one. */
export const SalesTransferScreen = observer(function SalesTransferScreen() {
  const { navigate } = useNavigation()
  const { representativeStore, salesStore, salesTransferStore } = useStores()
  const { getTransfers, hasError, isLoading, onRefreshHandle, totalTransfers, transfers } = salesTransferStore
  /** Starts with the first page again, since a transfer may have been approved meanwhile. */
  const begin = () => {
    // Goods of approved transfers are in the van now. The next client may have no network to fetch them.
    void salesStore.renewStock()
    onRefreshHandle()
    return getTransfers()
  }
  const goOn = async () => {
    if (transfers.length >= totalTransfers) return
    await getTransfers()
    if (salesTransferStore.hasError) showTryAgain()
  }
  useReturn(() => {
    void salesStore.renewStock()
    return salesTransferStore.renewTransfers()
  })
  const add = () => {
    if (representativeStore.repData.permissions.repCanCreateTransfer)
      return navigate("salesTransferLoadUnloadScreen")
    showToast(translate("common.transferPermission"), null, 1000, "danger")
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="SalesTransferScreen.transfers">
        <IconButton icon="add" label={translate("SalesTransferScreen.loadUnload")} onPress={add} />
      </ScreenHeader>
      <PagedList
        data={transfers}
        keyExtractor={({ _id }) => _id}
        renderItem={({ item }) => (
          <TransfersItem
            transfer={item}
            onPress={() => navigate("transferCardDetailsScreen", { variants: item.variants })}
          />
        )}
        onOpen={begin}
        onRefresh={begin}
        refreshTx="common.loadingMore"
        onMore={goOn}
        loadingTx="SalesTransferScreen.loadingTransfer"
        empty={
          isLoading ? (
            <View />
          ) : hasError ? (
            <NoData isUnknown />
          ) : (
            <View style={styles.empty}>
              <Icon name="alert-circle-outline" size={80} color={color.danger} />
              <Text tx="SalesTransferScreen.noTransfers" style={styles.emptyText} />
            </View>
          )
        }
      />
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  empty: { alignItems: "center", gap: 12, paddingTop: 120 },
  emptyText: { fontSize: 18 },
})
