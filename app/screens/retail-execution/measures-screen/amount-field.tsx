import { StyleSheet, View } from "react-native"
import { Text, TextInput } from "../../../components/text"
import { color } from "../../../theme"

type AmountFieldProps = {
  label: string
  placeholder: string
  value: string
  onChange: (text: string) => void
  /** Receives the whole text when the field is left. */
  onEnd: (text: string) => void
  editable?: boolean
}

/** The field for a count or a length in a must-stock list. */
export const AmountField = ({
  label,
  placeholder,
  value,
  onChange,
  onEnd,
  editable = true,
}: AmountFieldProps) => (
  <View style={styles.field}>
    <Text numberOfLines={2} style={styles.label}>
      {label}
    </Text>
    <TextInput
      aria-label={label}
      placeholder={placeholder}
      placeholderTextColor={color.palette.grey_500}
      keyboardType="numeric"
      value={value}
      editable={editable}
      onChangeText={onChange}
      onBlur={() => onEnd(value)}
      style={[styles.input, !editable && styles.fixed]}
    />
  </View>
)

const styles = StyleSheet.create({
  field: { gap: 4 },
  label: { fontSize: 14, color: color.grey_600 },
  input: {
    minHeight: 48,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 8,
    borderColor: color.palette.grey_500,
    fontSize: 17,
  },
  fixed: { borderColor: color.line, backgroundColor: color.greyBackground },
})
