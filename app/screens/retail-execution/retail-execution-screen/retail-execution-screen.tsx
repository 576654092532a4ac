import { useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useEffect } from "react"
import { HeaderIconBtn } from "../../../components/header-controls"
import { Loading, useLoading } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { confirmed } from "../../../utils"
import { ExecutionList, ExecutionRow } from "../execution-list"

/** The templates that can be filled at the client. A job opens its own at once. */
export const RetailExecutionScreen = observer(function RetailExecutionScreen() {
  const navigation = useNavigation()
  const { params } = useRoute()
  const { job, template_id }: { job?: boolean; template_id?: string } = params ?? {}
  const { retailExecutionStore: store } = useStores()
  // The spinner takes the list's place, so that nothing else is pressed meanwhile.
  const { isLoading, load } = useLoading(true)

  const open = async (template: (typeof store)["template"]) => {
    if (!template._id) return
    await store.getTemplateSources(template._id)
    const route = store.entries.grouping ? "retailExecutionGroupsScreen" : "retailExecutionSourcesScreen"
    navigation.navigate(route, { ...params, template })
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useEffect(() => {
    void load(async () => {
      await store.getRetailExecutionTemplates()
      if (!job || !template_id) return
      await store.getSingleTemplate(template_id)
      await open(store.template)
    })
    return () => {
      store.updateTemplates([])
      store.updateTemplate({})
      store.updateTemplateSources([])
      store.updateTemplateGroups([])
      store.updateEntries({})
    }
  }, [])

  const sync = async () => {
    const isAnswered = await store.isThereValuesInSources().catch(() => true)
    if (isAnswered && !(await confirmed({ messageTx: "retailExcution.clearHint" }))) return
    await load(async () => {
      await store.syncRetailExecution(true)
      await store.getRetailExecutionTemplates()
    })
  }

  return (
    <ExecutionList
      rows={store.templates}
      keyOf={({ _id }) => _id}
      textOf={({ name, local_name }) => `${name ?? ""}${local_name ?? ""}`}
      emptyTx="retailExcution.noTempolates"
      isLoading={isLoading}
      action={HeaderIconBtn(
        () => sync(),
        "cloud-download-outline",
        "Ionicons",
        "RIGHT",
        undefined,
        translate("SalesScreen.salesSync"),
      )}
      renderItem={({ item }) => (
        <ExecutionRow
          name={item.name ?? ""}
          localName={item.local_name}
          isRequired={item.require_all_source_elements}
          onPress={() => load(() => open(item))}
        />
      )}
    >
      <Loading
        modalVisible={store.isLoading}
        translateKey="SalesScreen.salesSync"
        iconType="FontAwesome5"
        iconName="cloudversify"
        animation="pulse"
      />
    </ExecutionList>
  )
})
