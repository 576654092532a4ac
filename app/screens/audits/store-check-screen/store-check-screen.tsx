/*
 * Shows the menu of store checks and has the MSL data prepared when it opens. Each entry names the
 * screen it leads to, and four of the five also give the menu a reset of the job state in the
 * store behind them. The two display checks share one store and thus the same reset. Pulling down
 * refreshes through storeCheckStore alone.
 */
import { observer } from "mobx-react-lite"
import { useEffect } from "react"
import { StyleSheet, View } from "react-native"
import { ActivityMenu } from "../../../components/activity-menu"
import { RefreshControl } from "../../../components/refresh-control"
import { ScreenHeader } from "../../../components/screen-header"
import { useStores } from "../../../models"
import { color } from "../../../theme"

/** The checks that can be made at a client's shelves. */
export const StoreCheckScreen = observer(function StoreCheckScreen() {
  // Methods of these stores are handed on below as bare references, so they have to work when they
  // are called without their store as `this`.
  const { mslDisplayStore, shelfShareStore, storeCheckStore } = useStores()
  // `void` drops the result, because React takes whatever an effect returns for its cleanup, and a
  // promise isn't one. The effect runs again if the store object is replaced.
  useEffect(() => void storeCheckStore.prepareMsl(), [storeCheckStore])

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="activityItemCard.storeCheck" />
      <ActivityMenu
        refreshControl={
          <RefreshControl refreshing={storeCheckStore.isRefreshing} onRefresh={storeCheckStore.refreshMsl} />
        }
        // Opened from here, the checks aren't limited to a job that was opened before.
        entries={[
          {
            title: "storeCheckScreen.availability",
            iconName: "checkbox",
            iconBoxColor: color.activity.photo,
            prepare: storeCheckStore.resetJobState,
            routeName: "mslCategoriesScreen",
          },
          {
            title: "storeCheckScreen.shelfShare",
            iconName: "pie-chart",
            iconBoxColor: color.activity.audit,
            prepare: shelfShareStore.resetJobState,
            routeName: "shelfShareScreen",
          },
          {
            title: "storeCheckScreen.secondaryDisplay",
            iconName: "albums",
            iconBoxColor: color.activity.form,
            prepare: mslDisplayStore.resetJobState,
            routeName: "secondaryDisplayScreen",
          },
          {
            title: "storeCheckScreen.checkoutDisplay",
            iconName: "cart",
            iconBoxColor: color.activity.note,
            prepare: mslDisplayStore.resetJobState,
            routeName: "checkoutDisplayScreen",
          },
          {
            title: "PlanogramScreen.PLANOGRAM",
            iconName: "grid",
            iconBoxColor: color.curiousBlue,
            routeName: "planogramListScreen",
          },
        ]}
      />
    </View>
  )
})

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: color.background } })
