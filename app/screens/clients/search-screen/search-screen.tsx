import { observer } from "mobx-react-lite"
import { type ReactNode, useCallback, useEffect, useState } from "react"
import { ActivityIndicator, Keyboard, StyleSheet, View } from "react-native"
import { HeaderIconBtn } from "../../../components/header-controls"
import { Hideable } from "../../../components/hideable"
import { Loading, useFetching, useLasting, useLoading, useStuck } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { ScreenHeader } from "../../../components/screen-header"
import { Segments } from "../../../components/segments"
import { counted, translate } from "../../../i18n"
import { useShown, useStores } from "../../../models"
import { color } from "../../../theme"
import { reporting, showFailure, showToast } from "../../../utils"
import { ClientList } from "./client-list"
import { FilterHeaderIcon } from "./filter-header-icon"
import { Journey } from "./journey"

/** Chooses a client, among all or among those of today's plan. */
export const SearchScreen = observer(function SearchScreen() {
  const navigation = useNavigation()
  const { clientStore, mapStore, networkInfoStore, plansStore, representativeStore, searchStore, tagStore } =
    useStores()
  const [tab, setTab] = useState<"CLIENT" | "JOURNEY">("CLIENT")
  const { isLoading, load } = useLoading(true)
  const isSlow = useLasting(isLoading)
  const isStuck = useStuck(isLoading)
  const preparing = useFetching()
  const { load: choose } = useLoading()

  const filters = tagStore.clientFilters.length + tagStore.selectedSpecialities.length
  const isNarrowed = searchStore.searchTerm !== "" || filters > 0

  useEffect(() => () => searchStore.resetStore(), [searchStore])
  useShown(() => {
    void reporting("counting the clients", searchStore.getTotalClientsCount)
    void reporting("reading today's plan", plansStore.getTodayPlans)
    void reporting("reading the recorded clients", searchStore.getRecordedClients)
    void load(() => searchStore.searchClients(searchStore.searchTerm, false))
  })

  const _updateSelectedClient = useCallback(
    ({ client_id }: { client_id: string }) =>
      choose(
        () => mapStore._updateSelectedClient(client_id),
        navigation.goBack,
        (error) => showFailure(error, 10_000),
      ),
    [mapStore, navigation, choose],
  )

  const isOnline = () => {
    if (!networkInfoStore.isConnected)
      showToast(translate("generalErrors.noNetworkConnection"), null, 1500, "danger")
    return networkInfoStore.isConnected
  }

  const _handlePlusIcn = async () => {
    if (!isOnline()) return
    if (!representativeStore.repData.permissions.repCanAddClient) {
      return showToast(translate("searchScreen.noAddPermission"), null, 1500, "danger")
    }
    await preparing.load(clientStore.setupAddMode, () => navigation.push("addClientScreen"))
  }

  const _refreshClientsAndJourney = async () => {
    if (!isOnline()) return
    await load(searchStore.refreshClientsAndJourney)
  }

  const found = isNarrowed ? `${searchStore.matchCount} / ` : ""
  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="searchScreen.title">
        {HeaderIconBtn(
          () => _refreshClientsAndJourney(),
          "sync",
          "MaterialCommunityIcons",
          "RIGHT",
          styles.action,
          translate("searchScreen.refreshClientList"),
        )}
        <FilterHeaderIcon
          selectedTags={filters}
          onPress={() =>
            navigation.navigate("multiSelectTagsScreen", { segments: ["client", "area", "speciality"] })
          }
        />
        {preparing.isLoading ? (
          <ActivityIndicator color={color.primary} style={styles.preparing} />
        ) : (
          HeaderIconBtn(
            () => _handlePlusIcn(),
            "plus",
            "MaterialCommunityIcons",
            "RIGHT",
            undefined,
            translate("clientDetails.addClient"),
          )
        )}
      </ScreenHeader>
      <Segments
        segments={[
          {
            key: "CLIENT",
            label: found + counted(searchStore.totalClientsCount, "searchScreen.clients"),
          },
          { key: "JOURNEY", label: translate("searchScreen.journey") },
        ]}
        active={tab}
        onPress={(key) => {
          Keyboard.dismiss()
          setTab(key)
        }}
        style={styles.tabs}
      />
      <View style={styles.lists}>
        <Pane isOpen={tab === "CLIENT"}>
          <ClientList
            isLoading={isLoading}
            isNarrowed={isNarrowed}
            onRefresh={() => void _refreshClientsAndJourney()}
            onChoose={_updateSelectedClient}
          />
        </Pane>
        <Pane isOpen={tab === "JOURNEY"}>
          <Journey onChoose={_updateSelectedClient} />
        </Pane>
      </View>
      <Loading modalVisible={isSlow && !isStuck} translateKey="searchScreen.loadingClients" />
    </View>
  )
})

/**
 * Built when it first opens. While it is closed it keeps its size, since a list without a size loses its
 * scroll position.
 */
const Pane = ({ isOpen, children }: { isOpen: boolean; children: ReactNode }) => {
  const [isBuilt, setIsBuilt] = useState(isOpen)
  if (isOpen && !isBuilt) setIsBuilt(true)
  return (
    <Hideable isHidden={!isOpen} style={[StyleSheet.absoluteFill, !isOpen && styles.closed]}>
      {isBuilt && children}
    </Hideable>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  action: { fontSize: 26 },
  preparing: { width: 48, height: 48, marginEnd: 8 },
  tabs: { marginHorizontal: 12 },
  lists: { flex: 1 },
  closed: { opacity: 0 },
})
