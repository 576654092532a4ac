import { observer } from "mobx-react-lite"
import { StyleSheet, type TextInputProps, View } from "react-native"
import { TextInput } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import type { Entry } from "./fields"
import { Label, labelOf, type RowProps, rowStyles, textOf, useValue } from "./row"

/** Settled together with the place of the client. */
const ofPlace = new Set<string>(["country", "state", "street", "city"])
const internetAddresses = new Set<string>(["email", "website"])
/** Read from the left in Arabic too. */
const leftToRight = new Set<string>([
  ...internetAddresses,
  "cellPhone",
  "phoneNumber",
  "tax_number",
  "clientCode",
])

/** A field that is typed. */
export const TextRow = observer(function TextRow({ entry, next, form }: RowProps) {
  const { clientStore } = useStores()
  const value = useValue(entry)
  const isLocked = clientStore.client.location_verified && !("place" in entry) && ofPlace.has(entry.key)
  const disabledMe = clientStore.readOnly || isLocked

  const write = (text: string) =>
    "place" in entry
      ? clientStore.updateCustomFields(entry.place, text)
      : clientStore.updateClientDataByKey(entry.key, text)

  return (
    <View style={rowStyles.row}>
      <Label entry={entry} onPress={() => form.inputs.get(entry)?.focus()} />
      <TextInput
        ref={(input) => void form.inputs.set(entry, input)}
        aria-label={labelOf(entry)}
        value={textOf(value)}
        onChangeText={write}
        editable={!disabledMe}
        placeholder={disabledMe ? undefined : translate("clientDetails.TapToEnter")}
        placeholderTextColor={color.palette.grey_500}
        multiline
        {...keyboardOf(entry, !!next)}
        onSubmitEditing={() => next && form.inputs.get(next)?.focus()}
        style={[
          styles.input,
          isLocked && rowStyles.grey,
          (leftToRight.has(entry.key) || entry.type === "number") && styles.leftToRight,
        ]}
      />
    </View>
  )
})

const keyboardOf = (entry: Entry, hasNext: boolean): TextInputProps => {
  const { key, type } = entry
  const isNumber = type === "number"
  // Everywhere else a line break would only get into the way.
  const takesLines = "place" in entry ? !isNumber : key === "comment"
  return {
    // Both show digits; only the second has a plus.
    keyboardType: isNumber ? "numeric" : key === "cellPhone" ? "phone-pad" : "default",
    ...(internetAddresses.has(key) && { autoCapitalize: "none", autoCorrect: false }),
    ...(takesLines
      ? { submitBehavior: "newline" }
      : {
          returnKeyType: hasNext ? "next" : "done",
          submitBehavior: hasNext ? "submit" : "blurAndSubmit",
          // A browser knows only this one.
          blurOnSubmit: true,
        }),
  }
}

const styles = StyleSheet.create({
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 56,
    paddingVertical: 16,
    fontSize: 15,
    lineHeight: 24,
    // A phone's field grows with its text; a browser's has to be told.
    ...({ fieldSizing: "content" } as object),
  },
  leftToRight: { direction: "ltr", writingDirection: "ltr" },
})
