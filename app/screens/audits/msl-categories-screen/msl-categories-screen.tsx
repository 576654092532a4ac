import {
  type NavigationProp,
  type ParamListBase,
  useFocusEffect,
  useNavigation,
} from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useCallback } from "react"
import { FlatList, Pressable, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { NoData } from "../../../components/no-data"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { useStores } from "../../../models"
import { color } from "../../../theme"

/** The must-stock lists of the client: which of them are to be checked still. */
export const MslCategoriesScreen = observer(function MslCategoriesScreen() {
  const { bottom } = useSafeAreaInsets()
  const navigation = useNavigation<NavigationProp<ParamListBase>>()
  const { storeCheckStore } = useStores()
  useFocusEffect(useCallback(() => void storeCheckStore.getMsl(), [storeCheckStore]))

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="storeCheckScreen.availability" />
      <FlatList
        data={storeCheckStore.availabiltyMslCategories}
        keyExtractor={({ _id }) => _id}
        renderItem={({ item }) => (
          <Pressable
            role="button"
            disabled={!!item.is_completed}
            onPress={() => {
              storeCheckStore.updateSelectedMSLCategory(item)
              navigation.navigate("mslCategoryProductsScreen")
            }}
            style={styles.row}
          >
            <Text numberOfLines={1} style={styles.name}>
              {item.name}
            </Text>
            {item.is_completed && <Text tx="storeCheckScreen.completed" style={styles.badge} />}
          </Pressable>
        )}
        ListEmptyComponent={storeCheckStore.isLoading ? null : <NoData withImage showSubTitle={false} />}
        contentContainerStyle={[styles.list, { paddingBottom: bottom + 24 }]}
      />
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  list: { flexGrow: 1 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 56,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  name: { flex: 1, fontSize: 16 },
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
