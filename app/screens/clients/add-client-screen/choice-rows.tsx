/*
 * Draws the form rows that aren't typed into: the chain switch, the choices from lists and from
 * the map, and a company's own date or list field. Each reads its current value from the client
 * store. The switch writes to the store itself, whereas the other two only ask `form` to open a
 * map, a picker or a date dialog, and show the result once the store has it. In a form that is
 * read-only, all three are disabled.
 */
import { observer } from "mobx-react-lite"
import { ActivityIndicator, Pressable, StyleSheet } from "react-native"
import { SwitchMark } from "../../../components/switch-mark"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { color } from "../../../theme"
import { renderName } from "../../../utils"
import type { CustomEntry, Entry } from "./fields"
import { Label, Mark, type RowProps, rowStyles, textOf, useValue } from "./row"

type Client = RootStore["clientStore"]["client"]

/** Whether the client is a chain himself. Then he belongs to no other. */
export const ChainSwitch = observer(function ChainSwitch({ entry }: RowProps) {
  const { clientStore } = useStores()
  const { isChain } = clientStore.client
  // Switching on and switching off both touch `chain` as well: it is updated without a value,
  // after the flag has been flipped.
  const toggle = () => {
    clientStore.updateClientDataByKey("isChain", !isChain)
    clientStore.updateClientDataByKey("chain")
  }
  return (
    <Pressable
      role="switch"
      aria-checked={isChain}
      disabled={clientStore.readOnly}
      onPress={toggle}
      style={rowStyles.row}
    >
      <Label entry={entry} />
      <SwitchMark isOn={isChain} />
    </Pressable>
  )
})

/**
 * The tags "A" and "B" become "A,B".
 */
const tagNames = (tags: Client["clientTags"]) => tags.map(({ tag }) => tag).join(",")

/**
 * How the client's value is put into words for the keys that a Selection can show. The record is
 * partial, so a key without an entry leaves the text of its row empty instead of failing.
 */
const chosenTexts: Partial<Record<Entry["key"], (client: Client) => string | undefined>> = {
  formattedAddress: ({ formattedAddress }) => formattedAddress,
  clientTags: ({ clientTags }) => tagNames(clientTags),
  areaTags: ({ areaTags }) => tagNames(areaTags),
  // The channel's type also allows an object without `name`, so the property is checked before it
  // is read.
  selectedChannel: ({ selectedChannel: channel }) =>
    "name" in channel ? renderName(channel.name ?? "", channel.localName) : "",
  speciality: ({ speciality }) =>
    speciality.map(({ name = "", local_name }) => renderName(name, local_name)).join(","),
  chain: ({ chain }) => chain.name,
}

/** What is chosen from the lists of the back office, and the address, which is chosen on the map. */
export const Selection = observer(function Selection({ entry, isLoading, form }: RowProps) {
  const { client, readOnly } = useStores().clientStore
  const isMap = entry.key === "formattedAddress"
  // This and the next line are two different locks. A client who is a chain can't choose one: the
  // label turns grey and the mark goes. A verified place locks only the address: its text turns
  // grey and a padlock takes the place of the arrow.
  const isOff = entry.key === "chain" && client.isChain
  const isLocked = isMap && client.location_verified
  return (
    <Pressable
      role="button"
      disabled={readOnly || isOff || isLocked}
      onPress={() => (isMap ? form.openMap() : form.openPicker(entry))}
      style={({ pressed }) => [rowStyles.row, pressed && rowStyles.pressed]}
    >
      <Label entry={entry} isGrey={isOff} />
      <Text style={[styles.value, isLocked && rowStyles.grey]}>{chosenTexts[entry.key]?.(client)}</Text>
      {isLoading ? (
        <ActivityIndicator size="small" color={color.primary} style={rowStyles.mark} />
      ) : (
        !readOnly && !isOff && <Mark name={isLocked ? "lock-closed-outline" : "chevron-forward"} />
      )}
    </Pressable>
  )
})

/** A company's own field that takes a date, or an entry of its own list. */
export const CustomChoice = observer(function CustomChoice({ entry, form }: RowProps) {
  const { readOnly } = useStores().clientStore
  const value = textOf(useValue(entry))
  // Decides on the dialog, the prompt and the mark. Whatever isn't a date opens the picker.
  const isDate = entry.type === "date"
  // Stands where the value is missing, as long as the form can be edited. In a read-only form such
  // a row shows no text beside its label.
  const prompt = translate(isDate ? "clientDetails.SelectDate" : "clientDetails.select")
  return (
    <Pressable
      role="button"
      disabled={readOnly}
      onPress={() => (isDate ? form.openDate(entry as CustomEntry) : form.openPicker(entry))}
      style={({ pressed }) => [rowStyles.row, pressed && rowStyles.pressed]}
    >
      <Label entry={entry} />
      <Text style={[styles.value, !value && rowStyles.grey]}>{value || (!readOnly && prompt)}</Text>
      {!readOnly && <Mark name={isDate ? "calendar-outline" : value ? "pencil" : "chevron-forward"} />}
    </Pressable>
  )
})

const styles = StyleSheet.create({ value: { flex: 1, paddingVertical: 12, fontSize: 15, lineHeight: 24 } })
