import { useFocusEffect } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useCallback, useState } from "react"
import { ActivityIndicator } from "react-native"
import { Icon } from "../../../components/icon"
import { MslList } from "../../../components/msl-list"
import { useNavigation } from "../../../components/navigating"
import { RefreshControl } from "../../../components/refresh-control"
import { useShown, useStores } from "../../../models"
import { color } from "../../../theme"
import { showFailure } from "../../../utils"
import { latestQuestion } from "../../../utils/latest-question"

/** The must-stock lists of the client, each with a planogram to be checked. */
export const PlanogramListScreen = observer(function PlanogramListScreen() {
  const navigation = useNavigation()
  const { storeCheckStore } = useStores()
  const [loading, setLoading] = useState<string>()
  const [questions] = useState(latestQuestion)

  useShown(storeCheckStore.getMsl)
  // The back office can take long: nothing opens over another screen.
  useFocusEffect(
    useCallback(
      () => () => {
        questions.forget()
        setLoading(undefined)
      },
      [questions],
    ),
  )

  const open = async (mslId: string, mslName: string) => {
    setLoading(mslId)
    try {
      await questions.ask(storeCheckStore.getPlanoGram(mslId), (planoGramModel) =>
        navigation.navigate("planogramScreen", { planoGramModel, mslName, mslId }),
      )
    } catch (error) {
      setLoading(undefined)
      showFailure(error, 10_000)
    }
  }

  return (
    <MslList
      titleTx="PlanogramScreen.planogramList"
      lines={2}
      mark={({ _id }) =>
        _id === loading ? (
          <ActivityIndicator color={color.primary} />
        ) : (
          <Icon name="chevron-forward" size={20} color={color.grayChateau} />
        )
      }
      onPress={({ _id, name }) => void open(_id, name)}
      refreshControl={
        <RefreshControl refreshing={storeCheckStore.isRefreshing} onRefresh={storeCheckStore.refreshMsl} />
      }
    />
  )
})
