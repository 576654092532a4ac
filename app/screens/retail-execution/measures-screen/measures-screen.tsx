import { observer } from "mobx-react-lite"
import { type ReactElement, useEffect } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { ActivityScreen } from "../../../components/activity-screen"
import { useNavigation } from "../../../components/navigating"
import { NoData } from "../../../components/no-data"
import { type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { confirmed, showAlert, showToast } from "../../../utils"
import { GridListView } from "../grid-list-view"

type MeasuresScreenProps<Row> = {
  titleTx: TxKey
  /** The store that holds the typed values. `isMslJob`: the screen was opened for a job of the visit. */
  store: { readonly isMslJob: boolean; readonly isLoading: boolean; resetJobState(): void }
  rows: readonly Row[]
  /** Reads the rows of all lists. Not called for a job, whose only row is in the store already. */
  load: () => unknown
  /** Clears the typed values when the user leaves the screen. */
  forget: () => void
  /** Whether a length is being typed that others depend on. */
  isTyping?: boolean
  /** Checks all typed values. Returns whether they can be sent as they are. */
  areReadable: () => boolean
  /** Whether anything was measured. */
  isAnythingMeasured: () => boolean
  submit: () => Promise<void>
  /** The fields of a list. */
  children: (row: Row) => ReactElement
}

/** The measures of each must-stock list of the client. They are submitted together. */
export const MeasuresScreen = observer(function MeasuresScreen<Row extends { readonly _id: string }>({
  titleTx,
  store,
  rows,
  load,
  forget,
  isTyping,
  areReadable,
  isAnythingMeasured,
  submit,
  children,
}: MeasuresScreenProps<Row>) {
  const navigation = useNavigation()
  const { preferencesStore, storeCheckStore } = useStores()
  const { availabiltyMslCategories, isRefreshing } = storeCheckStore
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is typed must not be read over while the screen is open
  useEffect(() => {
    if (!store.isMslJob) load()
    // Not on unmount: Android also unmounts the screen of an application that is swept away.
    return navigation.addListener("beforeRemove", forget)
  }, [store])
  // biome-ignore lint/correctness/useExhaustiveDependencies: only lists that come late, from the back office
  useEffect(() => {
    if (!store.isMslJob && rows.length === 0) load()
  }, [availabiltyMslCategories])

  const isReady = () => {
    if (rows.length === 0) {
      showToast(translate("storeCheckScreen.noDataToSubmit"), null, 1500, "danger")
      return false
    }
    if (!areReadable()) return false
    if (!isAnythingMeasured()) {
      void showAlert({ title: translate("common.noDataSubmit"), cancelable: true })
      return false
    }
    return confirmed({
      titleTx: "common.submit",
      messageTx: "common.sumbitConfirm",
      yesTx: "common.sendNow",
    })
  }

  return (
    <ActivityScreen
      isList
      titleTx={titleTx}
      isSubmitDisabled={isTyping}
      isReady={isReady}
      onSubmit={async () => {
        await submit()
        showToast(translate("common.submitted"), null, 1500, "success")
        store.resetJobState()
        return true
      }}
    >
      <GridListView
        data={rows}
        _id="_id"
        numColumns={preferencesStore.isTablet ? 2 : 1}
        renderItem={({ item }) => <View style={styles.card}>{children(item)}</View>}
        ListEmptyComponent={
          store.isLoading || isRefreshing ? (
            <ActivityIndicator size="large" color={color.primary} />
          ) : (
            <NoData withImage showSubTitle={false} />
          )
        }
        style={styles.list}
      />
    </ActivityScreen>
  )
})

const styles = StyleSheet.create({
  list: { flexGrow: 1, paddingHorizontal: 8, paddingBottom: 48 },
  card: {
    gap: 12,
    margin: 8,
    padding: 16,
    borderWidth: 1,
    borderRadius: 12,
    borderColor: color.line,
  },
})
