import { memo, type Ref, useState } from "react"
import {
  type TextInput as PlatformTextInput,
  type TextInputProps as PlatformTextInputProps,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  View,
  type ViewStyle,
} from "react-native"
import { Icon, type IconType } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { TextInput as PlainTextInput } from "../../../components/text"
import { translate } from "../../../i18n"
import { color, palette, typography } from "../../../theme"

/** The height of one field in a form, with the line for its error. */
export const TEXT_INPUT_HEIGHT = 82

type HandedOn = Pick<
  PlatformTextInputProps,
  | "value"
  | "onChangeText"
  | "maxLength"
  | "autoCapitalize"
  | "autoComplete"
  | "autoCorrect"
  | "keyboardType"
  | "returnKeyType"
  | "numberOfLines"
  | "editable"
  | "autoFocus"
  | "blurOnSubmit"
  | "pointerEvents"
  | "onFocus"
  | "onBlur"
  | "onEndEditing"
  | "onSubmitEditing"
  | "onTouchStart"
>

type TextInputProps = HandedOn & {
  /** The placeholder. */
  label: string
  /** The icon in front of the text; "key" also adds the button that shows a hidden entry. */
  iconName: string
  iconType: IconType
  secureTextEntry?: boolean
  /** The entry is a remembered password: there is no button to show it. */
  isConcealed?: boolean
  /** Colours the button that shows the entry, as a sign of the sandbox. */
  loginAsTest?: boolean
  /** The colour of the bottom edge: red while the field holds an error. */
  border?: string | null
  reference?: Ref<PlatformTextInput>
  getRef?: (input: PlatformTextInput | null) => void
  style?: StyleProp<ViewStyle>
  inputStyle?: StyleProp<TextStyle>
  multline?: boolean
}

/** The boxed field of a form, with an icon in front. */
export const TextInput = memo(function TextInput({
  label,
  iconName,
  iconType,
  secureTextEntry,
  isConcealed = false,
  loginAsTest,
  border,
  reference,
  getRef,
  style,
  inputStyle,
  multline,
  ...handedOn
}: TextInputProps) {
  const [showPassword, setShowPassword] = useState(false)
  return (
    <View style={[styles.box, border ? { borderBottomColor: border } : null, style]}>
      <Icon name={iconName} type={iconType} size={18} color={color.grayChateau} style={styles.icon} />
      <PlainTextInput
        {...handedOn}
        allowFontScaling
        ref={reference ?? getRef}
        aria-label={label}
        placeholder={label}
        placeholderTextColor={color.bolderGray}
        secureTextEntry={secureTextEntry && (isConcealed || !showPassword)}
        multiline={multline}
        autoCapitalize={secureTextEntry ? "none" : handedOn.autoCapitalize}
        style={[styles.input, inputStyle]}
      />
      {iconName === "key" && !isConcealed && (
        <Pressable
          role="switch"
          aria-label={translate("loginScreen.showPassword")}
          aria-checked={showPassword}
          onPress={() => setShowPassword(!showPassword)}
          style={styles.show}
        >
          <Icon
            name={showPassword ? "eye-off" : "eye"}
            size={22}
            color={loginAsTest ? palette.eminence : palette.shamrock}
          />
        </Pressable>
      )}
    </View>
  )
})

const styles = StyleSheet.create({
  box: {
    flexDirection: "row",
    alignItems: "center",
    minHeight: 50,
    paddingStart: 14,
    borderWidth: 1,
    borderColor: "#EAECEF",
    borderRadius: 4,
    backgroundColor: color.light,
  },
  // Icons differ in width: the same width for all aligns the texts of a form.
  icon: { width: 22, textAlign: "center" },
  input: {
    flex: 1,
    minHeight: 48,
    paddingHorizontal: 12,
    fontFamily: typography.thin,
    fontSize: 14,
    lineHeight: 30,
    color: color.silverChalice,
  },
  show: { width: 48, height: 48, alignItems: "center", justifyContent: "center" },
})
