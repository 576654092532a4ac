/*
 * Shows the must-stock lists through MslList and opens the products of the one that is pressed.
 * The choice travels through storeCheckStore, not through navigation parameters.
 */
import { observer } from "mobx-react-lite"
import { StyleSheet } from "react-native"
import { MslList } from "../../../components/msl-list"
import { useNavigation } from "../../../components/navigating"
import { NoData } from "../../../components/no-data"
import { Text } from "../../../components/text"
import { useShown, useStores } from "../../../models"
import { color } from "../../../theme"

/** The client's must-stock lists, with those that still have to be checked. */
export const MslCategoriesScreen = observer(function MslCategoriesScreen() {
  const navigation = useNavigation()
  const { storeCheckStore } = useStores()
  useShown(storeCheckStore.getMsl)

  // A list is over only when is_completed is exactly true, so null or undefined leaves it open.
  // The empty notice is held back while the store is loading.
  return (
    <MslList
      titleTx="storeCheckScreen.availability"
      isOver={({ is_completed }) => is_completed === true}
      mark={({ is_completed }) =>
        is_completed && <Text tx="storeCheckScreen.completed" style={styles.badge} />
      }
      onPress={async (category) => {
        // Awaited so that the products screen opens only after the choice is made. If it fails,
        // the navigation is skipped.
        await storeCheckStore.chooseList(category)
        navigation.navigate("mslCategoryProductsScreen")
      }}
      ListEmptyComponent={storeCheckStore.isLoading ? null : <NoData withImage showSubTitle={false} />}
    />
  )
})

const styles = StyleSheet.create({
  badge: {
    paddingVertical: 4,
    paddingHorizontal: 10,
    borderRadius: 12,
    overflow: "hidden",
    fontSize: 12,
    fontWeight: "bold",
    backgroundColor: color.shadeOfGreen,
  },
})
