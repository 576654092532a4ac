import { type RouteProp, useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { FlatList, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { avatarColorOf } from "../../../components/client-avatar"
import { DelayedInput } from "../../../components/delayed-input"
import { useNavigation } from "../../../components/navigating"
import { NoData } from "../../../components/no-data"
import { translate } from "../../../i18n"
import { useShown, useStores } from "../../../models"
import { color } from "../../../theme"
import { ColoredHeader } from "./colored-header"
import { FormHistoryItem } from "./form-history-item"

/** Chooses the form whose results are shown, among the forms on the phone. */
export const FormHistoryScreen = observer(function FormHistoryScreen() {
  const { navigate } = useNavigation()
  const { params } = useRoute<RouteProp<{ route: { isClient?: boolean } | undefined }>>()
  const { bottom } = useSafeAreaInsets()
  const { formStore } = useStores()
  const [text, setText] = useState("")
  useShown(() => formStore.searchFroms(text), [text])
  useEffect(() => () => formStore.resetSelectedFormDetailsState(), [formStore])

  return (
    <View style={styles.screen}>
      <ColoredHeader title={translate("formHistoryScreen.title")} />
      <View style={styles.search}>
        <DelayedInput
          placeholder={translate("formHistoryScreen.searchByFormName")}
          minLength={2}
          delayTimeout={500}
          onChangeText={setText}
        />
      </View>
      <FlatList
        data={formStore.forms}
        keyExtractor={({ _id }) => _id}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ paddingBottom: bottom + 16 }}
        ListEmptyComponent={
          formStore.refreshingForms ? null : <NoData noDataText={translate("formsScreen.noForms")} />
        }
        renderItem={({ item: { _id, name } }) => {
          const avatarColor = avatarColorOf(name)
          return (
            <FormHistoryItem
              title={name}
              backgroundColor={avatarColor}
              onPress={() =>
                navigate("formHistoryDetailsScreen", {
                  formHistoyId: _id,
                  formHistoryName: name,
                  formHistoryColor: avatarColor,
                  fromClient: params?.isClient ?? null,
                })
              }
            />
          )
        }}
      />
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  search: { paddingHorizontal: 16 },
})
