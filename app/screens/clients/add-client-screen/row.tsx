import { computed } from "mobx"
import { useMemo } from "react"
import { Pressable, StyleSheet, type TextInput, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Text } from "../../../components/text"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { renderName } from "../../../utils"
import type { Entry } from "./fields"
import type { useDialogs } from "./use-dialogs"

/** What a row needs of the form around it. */
export type RowProps = {
  entry: Entry
  /** The text field below, if there is one: the keyboard leads there. */
  next?: Entry
  /** The list to choose from is on its way. */
  isLoading: boolean
  form: Pick<ReturnType<typeof useDialogs>, "openPicker" | "openCamera" | "openDate" | "openPicture"> & {
    openMap: () => void
    /** The text fields that are on the screen. */
    inputs: Map<Entry, TextInput | null>
  }
}

/** Follows the one field: a key typed into another doesn't draw this row again. */
export const useValue = (entry: Entry) => {
  const { clientStore } = useStores()
  const value = useMemo(
    () =>
      computed(() => {
        const { client } = clientStore
        return "place" in entry ? client.customFields[entry.place]?.value : client[entry.key]
      }),
    [clientStore, entry],
  )
  return value.get()
}

/** A company's own field can hold a number. */
export const textOf = (value: unknown) =>
  typeof value === "string" || typeof value === "number" ? `${value}` : ""

export const labelOf = (entry: Entry) =>
  "local_name" in entry ? renderName(entry.name, entry.local_name) : entry.name

type LabelProps = {
  entry: Entry
  isGrey?: boolean
  /** For a label that reacts by itself. Any other leaves the touch to its row. */
  onPress?: () => void
}

export const Label = ({ entry, isGrey, onPress }: LabelProps) => (
  <Pressable
    accessible={false}
    tabIndex={-1}
    pointerEvents={onPress ? "auto" : "none"}
    onPress={onPress}
    style={styles.label}
  >
    <Text style={[styles.labelText, isGrey && rowStyles.grey]} numberOfLines={3}>
      {labelOf(entry)}
      {"mandatory" in entry && entry.mandatory && <Text style={styles.star}> *</Text>}
    </Text>
  </Pressable>
)

/** The glyph at the end of a row that says what a press does. */
export const Mark = ({ name }: { name: string }) => (
  <View pointerEvents="none" style={rowStyles.mark}>
    <Icon name={name} size={20} color={color.palette.grey_500} />
  </View>
)

const styles = StyleSheet.create({
  label: {
    width: "38%",
    alignSelf: "stretch",
    justifyContent: "center",
    paddingVertical: 8,
    paddingEnd: 12,
  },
  labelText: { fontSize: 14, lineHeight: 20 },
  star: { color: color.danger },
})

export const rowStyles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", minHeight: 56, paddingStart: 16, paddingEnd: 12 },
  pressed: { backgroundColor: color.greyBackground },
  grey: { color: color.palette.grey_500 },
  control: { flex: 1, flexDirection: "row", alignItems: "center" },
  mark: { width: 28, height: 44, alignItems: "center", justifyContent: "center" },
})
