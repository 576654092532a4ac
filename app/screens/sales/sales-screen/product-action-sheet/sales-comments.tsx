import { memo } from "react"
import { StyleSheet } from "react-native"
import { TextInput } from "../../../../components/text"
import { translate } from "../../../../i18n"
import { color } from "../../../../theme"

type SalesCommentsProps = { addNoteToVariant: (text: string) => void; color: string }

/** A comment on the line. */
export const SalesComments = memo(function SalesComments({
  addNoteToVariant,
  color: tint,
}: SalesCommentsProps) {
  return (
    <TextInput
      aria-label={translate("salesOrderVariantsScreen.note")}
      placeholder={translate("salesOrderVariantsScreen.writeComment")}
      placeholderTextColor={color.palette.grey_500}
      selectionColor={tint}
      multiline
      // As in `TextRow`.
      scrollEnabled={false}
      autoCorrect={false}
      autoCapitalize="none"
      onChangeText={addNoteToVariant}
      style={styles.input}
    />
  )
})

const styles = StyleSheet.create({
  input: {
    minHeight: 64,
    padding: 10,
    borderRadius: 8,
    backgroundColor: color.greyBackground,
    fontSize: 15,
    textAlignVertical: "top",
  },
})
