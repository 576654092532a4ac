import { observer } from "mobx-react-lite"
import { useState } from "react"
import { ActivityIndicator } from "react-native"
import { Icon } from "../../../components/icon"
import { useFetching } from "../../../components/loading"
import { MslList } from "../../../components/msl-list"
import { useNavigation } from "../../../components/navigating"
import { RefreshControl } from "../../../components/refresh-control"
import { useShown, useStores } from "../../../models"
import { color } from "../../../theme"
import { showFailure } from "../../../utils"

/** The must-stock lists of the client, each with a planogram to be checked. */
export const PlanogramListScreen = observer(function PlanogramListScreen() {
  const navigation = useNavigation()
  const { storeCheckStore } = useStores()
  const [opened, setOpened] = useState<string>()
  const { isLoading, load } = useFetching()

  useShown(storeCheckStore.getMsl)

  const open = (mslId: string, mslName: string) => {
    setOpened(mslId)
    return load(
      () => storeCheckStore.getPlanoGram(mslId),
      (planoGramModel) => navigation.navigate("planogramScreen", { planoGramModel, mslName, mslId }),
      (error) => showFailure(error, 10_000),
    )
  }

  return (
    <MslList
      titleTx="PlanogramScreen.planogramList"
      lines={2}
      mark={({ _id }) =>
        isLoading && _id === opened ? (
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
