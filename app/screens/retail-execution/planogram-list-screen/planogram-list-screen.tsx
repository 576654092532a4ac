import {
  type NavigationProp,
  type ParamListBase,
  useFocusEffect,
  useNavigation,
} from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useCallback, useEffect, useState } from "react"
import { ActivityIndicator, FlatList, Pressable, RefreshControl, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Icon } from "../../../components/icon"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { isRTL } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { showFailure } from "../../../utils"
import { latestQuestion } from "../../../utils/latest-question"

/** The must-stock lists of the client, each with a planogram to be checked. */
export const PlanogramListScreen = observer(function PlanogramListScreen() {
  const { bottom } = useSafeAreaInsets()
  const navigation = useNavigation<NavigationProp<ParamListBase>>()
  const { storeCheckStore } = useStores()
  const [loading, setLoading] = useState<string>()
  const [questions] = useState(latestQuestion)

  useEffect(() => void storeCheckStore.getMsl(), [storeCheckStore])
  // The back office can take long: nothing opens over another screen.
  useFocusEffect(useCallback(() => questions.forget, [questions]))

  const open = async (mslId: string, mslName: string) => {
    setLoading(mslId)
    try {
      await questions.ask(storeCheckStore.getPlanoGram(mslId), (planoGramModel) => {
        setLoading(undefined)
        navigation.navigate("planogramScreen", { planoGramModel, mslName, mslId })
      })
    } catch (error) {
      setLoading(undefined)
      showFailure(error, 10_000)
    }
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="PlanogramScreen.planogramList" />
      <FlatList
        data={storeCheckStore.availabiltyMslCategories}
        extraData={loading}
        keyExtractor={({ _id }) => _id}
        refreshControl={
          <RefreshControl refreshing={storeCheckStore.isRefreshing} onRefresh={storeCheckStore.refreshMsl} />
        }
        renderItem={({ item }) => (
          <Pressable
            role="button"
            aria-busy={item._id === loading}
            onPress={() => void open(item._id, item.name)}
            style={({ pressed }) => [styles.row, pressed && styles.pressed]}
          >
            <Text style={styles.name}>{item.name}</Text>
            {item._id === loading ? (
              <ActivityIndicator color={color.primary} />
            ) : (
              <Icon name={isRTL() ? "chevron-back" : "chevron-forward"} size={20} color={color.grayChateau} />
            )}
          </Pressable>
        )}
        contentContainerStyle={{ flexGrow: 1, paddingBottom: bottom + 24 }}
      />
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 56,
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  pressed: { backgroundColor: color.greyBackground },
  name: { flex: 1, fontSize: 16, lineHeight: 23 },
})
