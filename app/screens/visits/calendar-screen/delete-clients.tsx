/*
 * Lets the representative tick clients of a calendar entry and delete them. The entry isn't passed
 * in: it is read from calendarStore, so the caller has to load it before showDeleteClients. The
 * ticks are local to the open sheet. A deletion goes through the confirmation, the store's update
 * and the closing of the sheet, and ends with onDeleted, where the screen reads the plan again.
 */
import { observer } from "mobx-react-lite"
import { useState } from "react"
import { StyleSheet, useWindowDimensions, View } from "react-native"
import { BottomSheet, SheetFlatList, SheetManager } from "../../../components/bottom-sheet"
import { Button } from "../../../components/button"
import { ClientPlace } from "../../../components/client-place"
import { useSending } from "../../../components/sending"
import { Text } from "../../../components/text"
import { TickRow } from "../../../components/tick-row"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { confirmed } from "../../../utils"

/** Opens the sheet for the calendar entry that was loaded last. */
export const showDeleteClients = () => SheetManager.show("deleteClient")
/**
 * The id must match that of the BottomSheet below, which is how the manager finds it.
 */
const hide = () => SheetManager.hide("deleteClient")

/** The sheet in which clients are removed from a calendar entry. */
export const DeleteClients = ({ onDeleted }: { onDeleted: () => void }) => {
  // The sheet leaves a strip of the screen free at the top: a window 880 high gives a sheet of
  // 800.
  const { width, height } = useWindowDimensions()
  return (
    <BottomSheet
      id="deleteClient"
      containerStyle={{ width, height: height / 1.1 }}
      gestureEnabled
      bounceOnOpen
    >
      <Clients onDeleted={onDeleted} />
    </BottomSheet>
  )
}

/** Mounted only while the sheet is open, so no client is selected at the beginning. */
const Clients = observer(function Clients({ onDeleted }: { onDeleted: () => void }) {
  const { calendarStore, representativeStore, tagStore } = useStores()
  const entry = calendarStore.clientCalendar.data
  // A change makes a new array instead of altering this one. React and the list's extraData notice
  // it by that.
  const [selectedIds, setSelectedIds] = useState<readonly string[]>([])
  const { isSending, send } = useSending()

  // Both conditions are needed: the representative must be the editor of the entry, and it must
  // have no routes. The missing entry is checked separately below, as two undefined ids would
  // otherwise count as equal.
  const canRemoveClient = representativeStore.repData.id === entry?.editor?._id && !entry?.routes?.length
  if (!entry || !canRemoveClient) {
    return (
      <View style={styles.content}>
        <View style={styles.refusal}>
          <Text tx="common.youCannotEditClients" style={styles.title} />
        </View>
        <View style={styles.buttons}>
          <Button tx="common.back" kind="outlined" onPress={hide} style={styles.button} />
        </View>
      </View>
    )
  }

  const clients = entry.clients.map(({ client }) => client)
  // Comparing the counts is enough, since a press never adds an id that is already there.
  const areAllSelected = selectedIds.length === clients.length
  const handleSelectAll = () => setSelectedIds(areAllSelected ? [] : clients.map(({ _id }) => _id))
  // With a and b ticked, a press on b leaves a, and a press on c gives a, b and c.
  const handleCheckBoxPress = (id: string) =>
    setSelectedIds(
      selectedIds.includes(id) ? selectedIds.filter((other) => other !== id) : [...selectedIds, id],
    )

  // The question comes before send, so a refusal leaves the ticks as they were and the button
  // never turns busy.
  const deleteClients = async () => {
    if (!(await confirmed({ titleTx: "common.areYouSure", yesTx: "common.ok", noTx: "common.cancel" })))
      return
    await send(async () => {
      // If this fails, the lines after it don't run: the sheet stays open with its ticks, and
      // onDeleted isn't called. The ids are those that were ticked when the button was pressed.
      await calendarStore.updateCalendarRoute(selectedIds)
      // The sheet may show another entry by now.
      if (calendarStore.clientCalendar.data === entry) await hide()
      // Called also when the sheet was left open for another entry, because the plan has changed
      // either way.
      onDeleted()
    })
  }

  // Two ticked clients give " (2)" after the word on the button. With none ticked nothing is
  // added, and the button is disabled.
  const count = selectedIds.length ? ` (${selectedIds.length})` : ""
  return (
    <View style={styles.content}>
      <Text role="heading" tx="calendar.deleteClients" style={styles.title} />
      <TickRow hasBox text={translate("common.all")} isTicked={areAllSelected} onPress={handleSelectAll} />
      <SheetFlatList
        data={clients}
        extraData={selectedIds}
        keyExtractor={({ _id }) => _id}
        renderItem={({ item: { _id, name } }) => (
          <TickRow
            hasBox
            text={name}
            note={<ClientPlace client={tagStore.findClient(_id) ?? {}} showNearByClients={false} />}
            isTicked={selectedIds.includes(_id)}
            onPress={() => handleCheckBoxPress(_id)}
          />
        )}
        style={styles.list}
      />
      <View style={styles.buttons}>
        <Button tx="common.cancel" kind="outlined" onPress={hide} style={styles.button} />
        <Button
          text={`${translate("common.delete")}${count}`}
          color={color.danger}
          disabled={selectedIds.length === 0 || isSending}
          isBusy={isSending}
          onPress={deleteClients}
          style={styles.button}
        />
      </View>
    </View>
  )
})

const styles = StyleSheet.create({
  content: { flex: 1, paddingBottom: 16 },
  refusal: { flex: 1, justifyContent: "center" },
  title: { padding: 16, fontSize: 18, lineHeight: 26, fontWeight: "bold", textAlign: "center" },
  list: { flex: 1 },
  buttons: { flexDirection: "row", gap: 12, padding: 16 },
  button: { flexGrow: 1 },
})
