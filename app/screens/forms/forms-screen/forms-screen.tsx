import { observer } from "mobx-react-lite"
import { memo, useCallback, useEffect, useState } from "react"
import { ActivityIndicator, FlatList, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { BlockUiOverlay } from "../../../components/block-ui-overlay"
import { Icon } from "../../../components/icon"
import { useFromTop } from "../../../components/long-list"
import { useNavigation } from "../../../components/navigating"
import { NoData } from "../../../components/no-data"
import { Pressable } from "../../../components/pressable"
import { RefreshControl } from "../../../components/refresh-control"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { TextInputSearch } from "../../../components/text-input-search"
import { translate } from "../../../i18n"
import { type RootStore, useShown, useStores } from "../../../models"
import { color } from "../../../theme"

type Form = RootStore["formStore"]["forms"][number]

/** The forms that the representative can fill in a visit. */
export const FormsScreen = observer(function FormsScreen() {
  const { navigate } = useNavigation()
  const { bottom } = useSafeAreaInsets()
  const { formStore } = useStores()
  const { forms, isLoading, refreshingForms } = formStore
  const [search, setSearch] = useState("")
  const list = useFromTop<FlatList>(search)
  useShown(() => formStore.searchFroms(search), [search])
  const [isKnown, setIsKnown] = useState(true)
  const fetch = useCallback(async () => setIsKnown(await formStore.refreshForms()), [formStore])
  useEffect(() => void fetch(), [fetch])

  const refresh = <RefreshControl refreshing={refreshingForms} onRefresh={() => void fetch()} />
  const open = ({ _id: formId, name: formTitle }: Form) => {
    formStore.updateSelectedFormData({ formId, formTitle })
    navigate("formDetailsScreen", { form_id: formId })
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="formsScreen.title" />
      <View style={styles.search}>
        <TextInputSearch placeholder={translate("common.search")} value={search} onChangeText={setSearch} />
      </View>
      {!isLoading &&
        (forms.length === 0 && !refreshingForms ? (
          <NoData
            noDataText={translate("formsScreen.noForms")}
            isUnknown={!isKnown && !search}
            refreshControl={refresh}
          />
        ) : (
          <FlatList
            ref={list}
            data={forms}
            keyExtractor={({ _id }) => _id}
            renderItem={({ item }) => <FormItem form={item} onPress={() => open(item)} />}
            refreshControl={refresh}
            keyboardShouldPersistTaps="handled"
            contentContainerStyle={{ paddingBottom: bottom + 16 }}
          />
        ))}
      {isLoading && (
        <BlockUiOverlay>
          <ActivityIndicator size="large" color={color.primary} />
        </BlockUiOverlay>
      )}
    </View>
  )
})

type FormItemProps = { form: Form; onPress: () => void }

const FormItem = memo(
  function FormItem({ form, onPress }: FormItemProps) {
    return (
      <Pressable
        role="link"
        onPress={onPress}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      >
        <Text style={styles.name}>{form.name}</Text>
        <Icon name="list" size={22} color={color.grayChateau} />
      </Pressable>
    )
  },
  (before, now) => before.form === now.form,
)

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  search: { flexDirection: "row", paddingHorizontal: 16 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 56,
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
    backgroundColor: color.light,
  },
  pressed: { backgroundColor: color.lightGray },
  name: { flex: 1, fontSize: 16, lineHeight: 23 },
})
