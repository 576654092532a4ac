import { type ReactElement, type Ref, useEffect, useState } from "react"
import {
  type TextInput as PlatformTextInput,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  View,
  type ViewStyle,
} from "react-native"
import { color, shadows } from "../../theme"
import { useEffectEvent } from "../../utils/effect-event"
import { Icon } from "../icon"
import { TextInput } from "../text"

type DelayedInputProps = {
  /** Receives the text once the typing has paused. */
  onChangeText: (text: string) => void
  /** Only a text longer than this is reported; a shorter one counts as empty. */
  minLength: number
  /** Milliseconds. */
  delayTimeout: number
  /** The text to start from. */
  value?: string
  placeholder?: string | null
  inputRef?: Ref<PlatformTextInput>
  textStyle?: StyleProp<TextStyle>
  containerStyle?: StyleProp<ViewStyle>
  rightIcon?: ReactElement
}

/** A search field that reports its text when the typing pauses, not after each key. */
export const DelayedInput = ({
  onChangeText,
  minLength,
  delayTimeout,
  value,
  placeholder,
  inputRef,
  textStyle,
  containerStyle,
  rightIcon,
}: DelayedInputProps) => {
  // Only the first `value` counts: on a phone, a later one would overwrite what is being typed.
  const [initialValue] = useState(value)
  // An object, so that the same text is reported again: the caller may have cleared the field meanwhile.
  const [typed, setTyped] = useState<{ text: string }>()
  const report = useEffectEvent((text: string) => {
    // A phone's keyboard adds a space after each suggested word.
    const wanted = text.trim()
    onChangeText(wanted.length > minLength ? wanted : "")
  })
  useEffect(() => {
    if (!typed) return
    const pause = setTimeout(() => report(typed.text), delayTimeout)
    return () => clearTimeout(pause)
  }, [typed, delayTimeout])

  return (
    <View style={[styles.container, containerStyle]}>
      <Icon name="ios-search" size={24} color={color.palette.grey_500} />
      <TextInput
        ref={inputRef}
        role="searchbox"
        aria-label={placeholder ?? undefined}
        placeholder={placeholder ?? undefined}
        placeholderTextColor={color.palette.grey_500}
        defaultValue={initialValue}
        onChangeText={(text) => setTyped({ text })}
        autoCorrect={false}
        returnKeyType="search"
        style={[styles.input, textStyle]}
      />
      {rightIcon && <View style={styles.right}>{rightIcon}</View>}
    </View>
  )
}

const styles = StyleSheet.create({
  container: {
    flexDirection: "row",
    alignItems: "center",
    width: "100%",
    minHeight: 48,
    marginVertical: 8,
    paddingStart: 10,
    borderRadius: 10,
    backgroundColor: color.light,
    boxShadow: shadows.card,
  },
  input: { flex: 1, minHeight: 48, marginStart: 5, fontSize: 16 },
  right: { marginEnd: 8 },
})
