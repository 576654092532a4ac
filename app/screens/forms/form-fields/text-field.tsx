import type { Ref } from "react"
import {
  type TextInput as PlatformTextInput,
  type StyleProp,
  StyleSheet,
  type TextInputProps,
  type TextStyle,
  View,
  type ViewStyle,
} from "react-native"
import { Pressable } from "../../../components/pressable"
import { SearchInput, Text, TextInput } from "../../../components/text"
import { color, typography } from "../../../theme"

const textFieldPresets = {
  default: { fontFamily: typography.primary },
  center: { fontFamily: typography.primary, textAlign: "center" },
  search: { fontFamily: typography.primary, textAlign: "center" },
} satisfies Record<string, TextStyle>

type TextFieldProps = Omit<TextInputProps, "onPress" | "placeholder" | "style"> & {
  preset?: keyof typeof textFieldPresets
  /** Shown before the text; in a search box it is the placeholder. */
  label?: string
  /** Shows the label above the text instead. */
  floatingLabel?: boolean
  reference?: Ref<PlatformTextInput>
  /** Makes the whole field a button that looks like an input. */
  onPress?: () => void
  style?: StyleProp<ViewStyle>
  inputStyle?: StyleProp<TextStyle>
  fontColor?: string
  underlineColor?: string
}

/** An underlined text input. */
export const TextField = ({
  preset = "default",
  label,
  floatingLabel = false,
  reference,
  onPress,
  style,
  inputStyle,
  fontColor,
  underlineColor = color.text,
  ...input
}: TextFieldProps) => {
  const ink = fontColor !== undefined && { color: fontColor }
  const isSearch = preset === "search"
  const Input = isSearch ? SearchInput : TextInput
  return (
    <Pressable accessible={!!onPress} role={onPress && "button"} onPress={onPress} style={style}>
      <View
        pointerEvents={onPress ? "none" : "auto"}
        style={[styles.row, floatingLabel && styles.column, { borderBottomColor: underlineColor }]}
      >
        {!isSearch && !!label && <Text style={[styles.label, ink]}>{label}</Text>}
        <Input
          ref={reference}
          aria-label={label}
          {...input}
          placeholder={isSearch ? label : undefined}
          placeholderTextColor={isSearch ? fontColor : color.text}
          style={[styles.input, textFieldPresets[preset] ?? textFieldPresets.default, inputStyle, ink]}
        />
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 8, minHeight: 48, borderBottomWidth: 1 },
  column: { flexDirection: "column", alignItems: "stretch", gap: 0 },
  label: { fontFamily: typography.thin },
  input: { flexGrow: 1, flexShrink: 1, minHeight: 44, fontSize: 16 },
})
