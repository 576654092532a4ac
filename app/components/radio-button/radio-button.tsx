import { memo } from "react"
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native"
import { color, tailwindPalette } from "../../theme"
import { Icon } from "../icon"
import { Pressable } from "../pressable"

type RadioButtonProps = {
  selected?: boolean
  /** The colour of the mark while it is selected. */
  color?: string
  onPressIn?: () => void
  style?: StyleProp<ViewStyle>
  /** What a screen reader calls it. */
  label?: string
}

/** The round mark of a choice. The caller changes `selected`. */
export const RadioButton = memo(function RadioButton({
  selected = false,
  color: tint = color.primary,
  onPressIn,
  style,
  label,
}: RadioButtonProps) {
  return (
    <Pressable
      role="radio"
      aria-checked={selected}
      aria-label={label}
      hitSlop={8}
      onPress={() => onPressIn?.()}
      style={[styles.target, style]}
    >
      <RadioMark selected={selected} color={tint} />
    </Pressable>
  )
})

/** The mark alone, for a row that is pressed as a whole. */
export const RadioMark = ({ selected, color: tint }: { selected: boolean; color: string }) => (
  <View style={[styles.disc, selected && { backgroundColor: tint, borderColor: tint }]}>
    {selected && <Icon type="MaterialIcons" name="check" size={15} color={color.primaryWhite} />}
  </View>
)

const styles = StyleSheet.create({
  target: { width: 40, height: 40, alignItems: "flex-end", justifyContent: "center" },
  disc: {
    width: 20,
    height: 20,
    borderRadius: 10,
    borderWidth: 1,
    // Light grey alone can't be seen in the sun.
    borderColor: tailwindPalette.gray[400],
    backgroundColor: color.lightGray,
    alignItems: "center",
    justifyContent: "center",
  },
})
