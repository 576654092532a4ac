import { useFocusEffect, useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useCallback, useEffect, useRef, useState } from "react"
import { HeaderIconBtn } from "../../../components/header-controls"
import { Loading, useLoading, useStuck } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { translate } from "../../../i18n"
import { useShown, useStores } from "../../../models"
import { confirmed, showFailure } from "../../../utils"
import { bothNames } from "../../../utils/text"
import { ExecutionList, ExecutionRow } from "../execution-list"

/** The templates that can be filled in at the client. A job opens its own template at once. */
export const RetailExecutionScreen = observer(function RetailExecutionScreen() {
  const navigation = useNavigation()
  const { params } = useRoute()
  const { job, template_id }: { job?: boolean; template_id?: string } = params ?? {}
  const { retailExecutionStore: store } = useStores()
  const opensOwn = Boolean(job && template_id)
  const [isRead, setIsRead] = useState(false)
  // The spinner replaces the list, so that no other template can be pressed meanwhile.
  const { isLoading, load } = useLoading(opensOwn)
  const hasOpenedOwn = useRef(false)
  const isLeft = useRef(false)

  const open = async (template: (typeof store)["template"]) => {
    if (!template._id || isLeft.current) return
    await store.getTemplateSources(template._id)
    // An open template would keep the next client's templates from being stored.
    if (isLeft.current) return store.updateEntries({})
    const route = store.isGrouped ? "retailExecutionGroupsScreen" : "retailExecutionSourcesScreen"
    navigation.navigate(route, { ...params, template })
  }

  useShown(() =>
    store
      .getRetailExecutionTemplates()
      .catch(showFailure)
      .finally(() => setIsRead(true)),
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useEffect(() => {
    if (opensOwn)
      void load(async () => {
        await store.getSingleTemplate(template_id ?? "")
        await open(store.template)
        hasOpenedOwn.current = !navigation.isFocused()
      })
    return () => {
      isLeft.current = true
      store.updateTemplates([])
      store.updateTemplate({})
      store.updateTemplateSources([])
      store.updateTemplateGroups([])
      store.updateEntries({})
    }
  }, [])

  // A swipe back from the job's template leads here. This screen closes, too: another template that is chosen
  // here would be submitted for the job.
  useFocusEffect(
    useCallback(() => {
      if (hasOpenedOwn.current) navigation.goBack()
    }, [navigation]),
  )

  const sync = async () => {
    const isAnswered = await store.isThereValuesInSources().catch(() => true)
    if (isAnswered && !(await confirmed({ messageTx: "retailExcution.clearHint" }))) return
    const bring = () => store.syncRetailExecution(true)
    // If there are answers, they will be cleared: the spinner hides the list, so that none are added.
    await (isAnswered ? load(bring) : bring())
  }

  const isStuck = useStuck(store.isLoading) && store.templates.length > 0
  const isUnknown = store.hasError && store.templates.length === 0
  return (
    <ExecutionList
      rows={store.templates}
      keyOf={({ _id }) => _id}
      textOf={bothNames}
      emptyTx={isUnknown ? "netInfo.poorConnection" : "retailExcution.noTempolates"}
      isLoading={isLoading || !isRead}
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
        modalVisible={store.isLoading && !isStuck}
        translateKey="SalesScreen.salesSync"
        iconType="FontAwesome5"
        iconName="cloudversify"
        animation="pulse"
      />
    </ExecutionList>
  )
})
