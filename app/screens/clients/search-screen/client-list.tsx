import type { FlashListRef } from "@shopify/flash-list"
import { observer } from "mobx-react-lite"
import { useCallback, useMemo, useRef } from "react"
import { ActivityIndicator, StyleSheet, type TextInput, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { avatarColorOf } from "../../../components/client-avatar"
import { DelayedInput } from "../../../components/delayed-input"
import { Icon } from "../../../components/icon"
import { LongList } from "../../../components/long-list"
import { NoData } from "../../../components/no-data"
import { Pressable } from "../../../components/pressable"
import { RefreshControl } from "../../../components/refresh-control"
import { translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { endsTyping } from "../../../platform/typing"
import { color } from "../../../theme"
import { ClientListItem, rowHeight } from "./client-list-item"

type Client = RootStore["searchStore"]["clients"][number]
type Row = Client | RootStore["searchStore"]["recorded"][number]

type ClientListProps = {
  isLoading: boolean
  /** Whether a text or a filter excludes some of the clients. */
  isNarrowed: boolean
  onRefresh: () => void
  onChoose: (client: Client) => void
}

/** A new client has no id until the back office has accepted the client. */
const isOnPhone = (row: Row): row is Row & Client => !!row.client_id

/** The clients on the phone, page by page. */
export const ClientList = observer(function ClientList({
  isLoading,
  isNarrowed,
  onRefresh,
  onChoose,
}: ClientListProps) {
  const { mapStore, searchStore, tagStore } = useStores()
  const { bottom } = useSafeAreaInsets()
  const { clients, onTop, searchTerm, totalPages } = searchStore
  const { showNearByClients } = mapStore
  const { selectedTags, selectedSpecialities } = tagStore
  const list = useRef<FlashListRef<Row>>(null)
  const input = useRef<TextInput>(null)

  const question = useMemo(
    () => [searchTerm, selectedTags, selectedSpecialities],
    [searchTerm, selectedTags, selectedSpecialities],
  )
  const rows = useMemo(() => {
    if (onTop.length === 0) return clients
    const ids = new Set(onTop.map(({ client_id }) => client_id))
    return [...onTop, ...clients.filter(({ client_id }) => !ids.has(client_id))]
  }, [clients, onTop])

  const onReachedEnd = () => {
    const { nextPage } = searchStore
    // Shorter results may have replaced a long list that isn't scrolled back yet: no more pages are needed.
    const isBeyondEnd = (list.current?.getAbsoluteLastScrollOffset() ?? 0) > clients.length * rowHeight
    if (nextPage <= totalPages && !isBeyondEnd) void searchStore.searchClients(searchTerm, false, nextPage)
  }

  const clear = () => {
    input.current?.clear()
    void searchStore.searchClients("", false)
  }

  const renderItem = useCallback(
    ({ item }: { item: Row }) => (
      <ClientListItem
        clientName={item.name ?? ""}
        avatarColor={avatarColorOf(item.name)}
        isLocationVerified={item.location_verified ?? false}
        distance={item.distance}
        latitude={item.latitude}
        longitude={item.longitude}
        formattedAddress={item.formatted_address}
        city={item.city}
        isWaiting={"isWaiting" in item && item.isWaiting}
        refusal={"refusal" in item ? item.refusal : undefined}
        showNearByClients={showNearByClients}
        handlePressClient={isOnPhone(item) ? () => onChoose(item) : undefined}
      />
    ),
    [showNearByClients, onChoose],
  )

  return (
    <>
      <View style={styles.search}>
        <DelayedInput
          placeholder={translate("searchScreen.Search3OrMore")}
          minLength={1}
          delayTimeout={100}
          onChangeText={(term) => void searchStore.searchClients(term, false)}
          inputRef={input}
          rightIcon={searchTerm ? <ClearButton onPress={clear} /> : undefined}
        />
      </View>
      {rows.length === 0 && !isLoading ? (
        <NoData
          withImage
          noDataText={translate("searchScreen.noClients")}
          showSubTitle={!isNarrowed}
          refreshControl={<RefreshControl refreshing={false} onRefresh={onRefresh} />}
        />
      ) : (
        <LongList
          ref={list}
          question={question}
          data={rows}
          keyExtractor={(row) => ("syncId" in row ? row.syncId : row.client_id)}
          renderItem={renderItem}
          // Loads the next page early, so that a fast scroll doesn't stop at the end of each page.
          onEndReachedThreshold={2}
          onEndReached={onReachedEnd}
          ListFooterComponent={
            searchStore.nextPage <= totalPages ? (
              <ActivityIndicator size="large" color={color.primary} style={styles.more} />
            ) : null
          }
          contentContainerStyle={{ paddingBottom: bottom }}
          refreshing={false}
          onRefresh={onRefresh}
          {...endsTyping}
        />
      )}
    </>
  )
})

const ClearButton = ({ onPress }: { onPress: () => void }) => (
  <Pressable role="button" aria-label={translate("common.clear")} onPress={onPress} style={styles.clear}>
    <Icon name="close-circle" size={20} color={color.grayChateau} />
  </Pressable>
)

const styles = StyleSheet.create({
  search: { paddingHorizontal: 12 },
  clear: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
  more: { height: 65 },
})
