import { observer } from "mobx-react-lite"
import { ActivityIndicator, StyleSheet } from "react-native"
import { color } from "../../theme"
import { Pressable } from "../pressable"
import { SwitchMark } from "../switch-mark"
import { Text } from "../text"
import { useAnswer, useForm } from "./fields-frame"
import type { BasicField, FieldProps } from "./kinds"
import { Label, Mark, rowStyles } from "./row"

type ChoiceRowProps = {
  field: BasicField
  /** The chosen answer. */
  text?: string
  /** Shown while nothing is chosen. */
  prompt?: string
  /** The icon at the end of the row. */
  mark: string
  /** Whether there is nothing to choose at the moment. */
  isOff?: boolean
  onPress: () => void
}

/** A field whose answer is chosen somewhere else: in a list, a calendar, on a map. */
export const ChoiceRow = observer(function ChoiceRow({
  field,
  text,
  prompt,
  mark,
  isOff = false,
  onPress,
}: ChoiceRowProps) {
  const { isReadOnly, isLoading } = useForm()
  return (
    <Pressable
      role="button"
      disabled={isReadOnly || field.readOnly || isOff}
      onPress={onPress}
      style={({ pressed }) => [rowStyles.row, pressed && rowStyles.pressed]}
    >
      <Label field={field} isGrey={isOff} />
      <Text style={[styles.value, (!text || field.readOnly) && rowStyles.grey]}>
        {text || (!isReadOnly && prompt)}
      </Text>
      {isLoading(field) ? (
        <ActivityIndicator size="small" color={color.primary} style={rowStyles.mark} />
      ) : (
        !isReadOnly && !isOff && <Mark name={field.readOnly ? "lock-closed-outline" : mark} />
      )}
    </Pressable>
  )
})

/** A field that is switched on or off. */
export const SwitchRow = observer(function SwitchRow({ field }: FieldProps) {
  const { answers, isReadOnly } = useForm()
  const isOn = useAnswer(field) === true
  return (
    <Pressable
      role="switch"
      aria-checked={isOn}
      disabled={isReadOnly || field.readOnly}
      onPress={() => answers.write(field, !isOn)}
      style={rowStyles.row}
    >
      <Label field={field} />
      <SwitchMark isOn={isOn} />
    </Pressable>
  )
})

const styles = StyleSheet.create({ value: { flex: 1, paddingVertical: 12, fontSize: 15, lineHeight: 24 } })
