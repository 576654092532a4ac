import { observer } from "mobx-react-lite"
import { StyleSheet, type TextInputProps, View } from "react-native"
import { translate } from "../../i18n"
import { color } from "../../theme"
import { anyNumber, TextInput } from "../text"
import { useAnswer, useForm } from "./fields-frame"
import type { FieldProps } from "./kinds"
import { Label, rowStyles, textOf } from "./row"

type TextRowProps = FieldProps &
  Pick<TextInputProps, "keyboardType" | "autoCapitalize" | "autoCorrect" | "placeholder"> & {
    /**
     * Whether the text may have several lines. Otherwise the keyboard's "next" key leads to the next field.
     */
    takesLines?: boolean
    /** Whether the answer reads from left to right in Arabic too, as a telephone number does. */
    isLeftToRight?: boolean
  }

/** A field with a typed answer. */
export const TextRow = observer(function TextRow({
  field,
  next,
  takesLines,
  isLeftToRight,
  placeholder = translate("clientDetails.TapToEnter"),
  ...keyboard
}: TextRowProps) {
  const { answers, inputs, isReadOnly } = useForm()
  const isLocked = isReadOnly || field.readOnly
  return (
    <View style={rowStyles.row}>
      <Label field={field} onPress={() => inputs.get(field)?.focus()} />
      <TextInput
        ref={(input) => void inputs.set(field, input)}
        aria-label={field.name}
        value={textOf(useAnswer(field))}
        onChangeText={(text) => answers.write(field, text)}
        editable={!isLocked}
        placeholder={isLocked ? undefined : placeholder}
        placeholderTextColor={color.palette.grey_500}
        multiline
        // An iPhone scrolls a multiline field into view above its keyboard only if the field itself can't
        // scroll.
        scrollEnabled={false}
        {...keyboard}
        {...(takesLines
          ? { submitBehavior: "newline" }
          : {
              returnKeyType: next ? "next" : "done",
              submitBehavior: next ? "submit" : "blurAndSubmit",
              // A browser's field knows `blurOnSubmit` only, not `submitBehavior`.
              blurOnSubmit: true,
            })}
        onSubmitEditing={() => next && inputs.get(next)?.focus()}
        style={[
          styles.input,
          field.readOnly && rowStyles.grey,
          (isLeftToRight || keyboard.keyboardType === anyNumber) && styles.leftToRight,
        ]}
      />
    </View>
  )
})

const styles = StyleSheet.create({
  input: {
    flex: 1,
    minHeight: 56,
    paddingVertical: 16,
    fontSize: 15,
    lineHeight: 24,
    // On a phone, the field grows with its text by itself; in a browser, only with this style.
    ...({ fieldSizing: "content" } as object),
  },
  leftToRight: { direction: "ltr", writingDirection: "ltr" },
})
