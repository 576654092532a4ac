import { memo, useState } from "react"
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native"
import { translate } from "../../i18n"
import { color, tailwindPalette, typography } from "../../theme"
import { Icon } from "../icon"
import { Pressable } from "../pressable"
import { SearchInput } from "../text"

type TextInputSearchProps = {
  placeholder?: string
  value?: string
  onChangeText?: (text: string) => void
  style?: StyleProp<ViewStyle>
}

const tint = tailwindPalette.trueGray[400]

/**
 * The search box above a list. The caller gets the text without the space that a phone's keyboard adds after
 * each suggested word: with it, nothing would be found.
 */
export const TextInputSearch = memo(function TextInputSearch({
  placeholder,
  value,
  onChangeText,
  style,
}: TextInputSearchProps) {
  const [typed, setTyped] = useState("")
  return (
    <View style={[styles.box, style]}>
      <Icon name="ios-search" size={23} color={tint} />
      <SearchInput
        placeholder={placeholder}
        placeholderTextColor={tint}
        value={value === undefined || typed.trim() === value ? typed : value}
        onChangeText={(text) => {
          setTyped(text)
          onChangeText?.(text.trim())
        }}
        hitSlop={4}
        style={styles.input}
      />
      {!!value && (
        <Pressable
          role="button"
          aria-label={translate("common.clear")}
          hitSlop={4}
          onPress={() => onChangeText?.("")}
          style={styles.clear}
        >
          <Icon type="AntDesign" name="close" size={23} color={tint} />
        </Pressable>
      )}
    </View>
  )
})

const styles = StyleSheet.create({
  box: {
    flexGrow: 1,
    flexDirection: "row",
    alignItems: "center",
    height: 40,
    // `flexGrow` should only make it wider in a row, not higher in a column.
    maxHeight: 40,
    marginVertical: 8,
    paddingStart: 8,
    borderWidth: 0.9,
    borderColor: tailwindPalette.gray[300],
    borderRadius: 4,
    backgroundColor: color.light,
  },
  input: {
    flex: 1,
    height: 40,
    paddingVertical: 0,
    paddingHorizontal: 8,
    fontFamily: typography.thin,
    fontSize: 15,
  },
  clear: { width: 40, height: 40, alignItems: "center", justifyContent: "center" },
})
