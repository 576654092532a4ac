/*
 * Lists the requests in the unsynced requests store, opens one of them at a time, and offers to
 * sync them or to send them to the support. The screen itself remembers just which row is open;
 * the list, the counts and the progress live in the stores, and the observers redraw as those
 * change. One store method reads the list from Realm, both through useShown and when the list is
 * pulled down. The header and the button at the foot read their own progress, so that a step of a
 * counter doesn't redraw the whole screen.
 */
import type { FlashListRef } from "@shopify/flash-list"
import { observer } from "mobx-react-lite"
import { useRef, useState } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { ActionSheet } from "../../../components/action-sheet"
import { Button } from "../../../components/button"
import { HeaderIconBtn } from "../../../components/header-controls"
import { useLoading } from "../../../components/loading"
import { LongList } from "../../../components/long-list"
import { useNavigation } from "../../../components/navigating"
import { NoData } from "../../../components/no-data"
import { RefreshControl } from "../../../components/refresh-control"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { translate, translateWithVars } from "../../../i18n"
import { useShown, useStores } from "../../../models"
import { color } from "../../../theme"
import { showToast } from "../../../utils"
import { type ListedRequest, UnsyncedRow } from "./unsynced-row"

/** The requests that still wait to be sent to the back office, each with its error. */
export const UnsyncedRequestScreen = observer(function UnsyncedRequestScreen() {
  const { synchronizationStore, unsyncedRequestsStore } = useStores()
  const { unsyncedRequests } = unsyncedRequestsStore
  // Holds the sync_id of the open row. Opening another row replaces it, so two rows are never open
  // together.
  const [openRow, setOpenRow] = useState("")
  const { isLoading, load } = useLoading()
  // This stays null while NoData is shown in place of the list, which is why toggle calls it with
  // a question mark.
  const list = useRef<FlashListRef<ListedRequest>>(null)
  const actionSheet = useRef<{ show: () => void }>(null)

  useShown(unsyncedRequestsStore.getUnsyncedRequestsFromRealm)
  // Opens the pressed row, or closes it if it was open. With row 1 open, a press on row 4 gives
  // before = 1, which is less than 4, so the list scrolls to row 4. With row 4 open, a press on
  // row 1 needs no scroll, as what closes lies below it. The scroll waits for a frame, so that the
  // new state can be drawn first.
  const toggle = (syncId: string, index: number) => {
    // This still finds the row that was open until now, since setOpenRow doesn't change openRow
    // within this render. It is -1 when no row is open or when that request has left the list.
    const before = unsyncedRequests.findIndex(({ sync_id }) => sync_id === openRow)
    setOpenRow(syncId === openRow ? "" : syncId)
    // A row above closes at the same time, which would move this one out of sight.
    if (before >= 0 && before < index)
      requestAnimationFrame(() => void list.current?.scrollToIndex({ index, animated: false }))
  }
  // The same control goes to the list and to NoData, so an empty screen can be pulled down as
  // well.
  const refreshControl = (
    <RefreshControl
      refreshing={isLoading}
      onRefresh={() => void load(unsyncedRequestsStore.getUnsyncedRequestsFromRealm)}
    />
  )
  // The count is known before the list is read: "all sent" must not show in between.
  const isEmpty = unsyncedRequests.length === 0 && synchronizationStore.countOfUnsyncedRequests === 0

  // When the count is above zero but the list isn't read yet, an empty list is drawn and the
  // button at the foot is left out. The list needs openRow as extraData, because opening a row
  // doesn't change the data itself. In the action sheet index 0 sends the requests, and index 1,
  // the cancel entry, does nothing here.
  return (
    <View style={styles.screen}>
      <Header openActions={() => actionSheet.current?.show()} />
      {isEmpty ? (
        <NoData
          noDataText={`${translate("common.noData")}\n${translate("unsynedReuestScreen.allSent")}`}
          textStyle={styles.noData}
          refreshControl={refreshControl}
        />
      ) : (
        <LongList
          ref={list}
          data={unsyncedRequests}
          extraData={openRow}
          keyExtractor={({ sync_id }) => sync_id}
          refreshControl={refreshControl}
          renderItem={({ item, index }) => (
            <UnsyncedRow
              request={item}
              isOpen={item.sync_id === openRow}
              onPress={() => toggle(item.sync_id, index)}
            />
          )}
        />
      )}
      {unsyncedRequests.length > 0 && <SyncButton />}
      <ActionSheet
        actionSheetRef={actionSheet}
        options={[translate("unsynedReuestScreen.sendLogsToServer"), translate("common.cancel")]}
        cancelButtonIndex={1}
        destructiveButtonIndex={1}
        onPress={(index) => index === 0 && void unsyncedRequestsStore.sendUnsyncedRequestsToServer()}
      />
    </View>
  )
})

/**
 * The title with the menu of actions. While requests are being sent to the support, it shows the progress.
 */
const Header = observer(function Header({ openActions }: { openActions: () => void }) {
  // The progress takes the place of the menu button, so the actions can't be opened again from the
  // header until the sending has ended.
  const { sentCount, sentToServerLoading, unsyncedRequests } = useStores().unsyncedRequestsStore
  // The upload strip can open this screen outside the drawer: then there is no menu to open.
  const isInDrawer = useNavigation().getParent() !== undefined
  return (
    <ScreenHeader hasMenu={isInDrawer} isTitleCentered titleTx="unsynedReuestScreen.unsyncedRequests">
      {sentToServerLoading ? (
        <Progress done={sentCount} total={unsyncedRequests.length} />
      ) : (
        HeaderIconBtn(openActions, "dots-horizontal", "MaterialCommunityIcons", "RIGHT")
      )}
    </ScreenHeader>
  )
})

const SyncButton = observer(function SyncButton() {
  const { networkInfoStore, synchronizationStore, unsyncedRequestsStore } = useStores()
  // The progress has a total of its own. The length of the list is used just for the label of the
  // button.
  const { syncing, countOfProgress, totalOfProgress } = synchronizationStore
  const total = unsyncedRequestsStore.unsyncedRequests.length
  const { bottom } = useSafeAreaInsets()

  // The network is checked at the moment of the press. The sync isn't awaited, since its course is
  // shown through the store's syncing flag.
  const sync = () => {
    if (networkInfoStore.isConnected) void synchronizationStore.syncUnsycedRequests()
    else showToast(translate("netInfo.noInternetConnection"), null, 1500, "danger")
  }
  return (
    <View style={[styles.foot, { paddingBottom: 12 + bottom }]}>
      {syncing ? (
        <Progress done={countOfProgress} total={totalOfProgress} />
      ) : (
        <Button
          text={translateWithVars("unsynedReuestScreen.syncRequests", { requestsNumber: total })}
          onPress={sync}
        />
      )}
    </View>
  )
})

/**
 * Used both in the header and at the foot. With done 3 and total 8 it shows "3/8", and the status
 * role lets a screen reader announce the change.
 */
const Progress = ({ done, total }: { done: number; total: number }) => (
  <View role="status" style={styles.progress}>
    <ActivityIndicator size="small" color={color.loadingColor} />
    <Text style={styles.count}>{`${done}/${total}`}</Text>
  </View>
)

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  noData: { fontSize: 20, color: color.dark },
  foot: {
    paddingTop: 12,
    paddingHorizontal: 16,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: color.line,
  },
  progress: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 8,
    minHeight: 48,
    paddingHorizontal: 12,
  },
  count: { fontSize: 14 },
})
