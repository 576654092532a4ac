/*
 * Shows work requests in tabs by status and reads those of the open tab from the service store.
 * The tab, the applied filters and the search text together form the query, and a change of one of
 * them reads again. The store keeps a single list, so `readTab` records which tab it belongs to.
 */
import { useFocusEffect } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useCallback, useEffect, useState } from "react"
import { useNavigation } from "../../../components/navigating"
import { useSearch } from "../../../components/record-list"
import { TabView } from "../../../components/tab-view"
import { translate } from "../../../i18n"
import { useShown, useStores } from "../../../models"
import { containing, reporting } from "../../../utils"
import { TabAction, useTabActions } from "../tab-actions"
import { useNews } from "../use-news"
import { WorkOrderRequestList } from "./work-order-request-list"

/**
 * The order fixes both the tabs and the query: index 0 is the pending tab.
 */
const statuses = ["pending", "rejected", "approved"] as const
/**
 * Gives null for an index without a tab, such as 3.
 */
export const getStatusByIndex = (index: number) => statuses[index] ?? null

/** The work requests, with a tab for each status. */
export const WorkRequestsScreen = observer(function WorkRequestsScreen() {
  const navigation = useNavigation()
  const { serviceStore } = useStores()
  const { requestsTabIndex: tab, workRequestStringFilters: filter } = serviceStore
  /** The tab whose requests the store holds. */
  const [readTab, setReadTab] = useState<number>()
  const [isSearching, setIsSearching] = useState(false)
  useEffect(() => serviceStore.updateRequestsTabIndex(0), [serviceStore])

  const { asked, ...search } = useSearch()
  const { onChangeText } = search
  // The inner function is the cleanup, so the search text is emptied when the screen loses focus,
  // not when it gains it.
  useFocusEffect(useCallback(() => () => onChangeText(""), [onChangeText]))
  useNews(serviceStore.getAndSaveWorkOrderRequests)
  useShown(async () => {
    await reporting("reading work requests", () =>
      serviceStore.getWorkOrderRequests(
        "disabled = false",
        ...filter,
        ["status = $0 SORT(createdAt DESC)", getStatusByIndex(tab)],
        containing(asked, "name"),
      ),
    )
    // Set after the awaited read. On a move from tab 0 to tab 2 it stays 0 meanwhile, so tab 2
    // shows as loading instead of showing the requests of tab 0.
    setReadTab(tab)
  }, [tab, filter, asked])

  // The buttons close over `isSearching`, so it has to be among the dependencies; otherwise a
  // second press would open the search again.
  useTabActions(
    <>
      <TabAction
        icon="search"
        tx="common.search"
        isOn={isSearching}
        onPress={() => {
          // A text in the closed search field must not filter the list.
          if (isSearching) onChangeText("")
          setIsSearching(!isSearching)
        }}
      />
      <TabAction
        icon="filter"
        tx="workRequests.filters"
        hasDot={filter.length > 0}
        onPress={() => navigation.navigate("workRequestsFiltersScreen")}
      />
    </>,
    [isSearching, filter.length],
  )

  return (
    <TabView
      index={tab}
      onIndexChange={serviceStore.updateRequestsTabIndex}
      tabs={statuses.map((status, index) => ({
        key: status,
        title: translate(`workRequests.${status}`).toUpperCase(),
        scene: (
          <WorkOrderRequestList isLoading={readTab !== index} search={isSearching ? search : undefined} />
        ),
      }))}
    />
  )
})
