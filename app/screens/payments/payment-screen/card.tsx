import type { ReactNode } from "react"
import { StyleSheet, type TextInputProps, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Text, TextInput } from "../../../components/text"
import type { TxKey } from "../../../i18n"
import { color } from "../../../theme"

/** A section of the form with a heading. */
export const Card = ({ icon, tx, children }: { icon?: string; tx?: TxKey; children: ReactNode }) => (
  <View style={styles.card}>
    {tx && (
      <View style={styles.heading}>
        {icon && <Icon type="MaterialCommunityIcons" name={icon} size={22} color={color.grey_600} />}
        <Text tx={tx} style={styles.name} />
      </View>
    )}
    {children}
  </View>
)

export const Field = ({ style, ...rest }: TextInputProps) => (
  <TextInput
    aria-label={rest.placeholder}
    placeholderTextColor={color.grey_500}
    autoCorrect={false}
    {...rest}
    style={[styles.field, rest.editable === false && styles.fixed, style]}
  />
)

const styles = StyleSheet.create({
  card: { gap: 8, padding: 12, borderRadius: 8, backgroundColor: color.greyBackground },
  heading: { flexDirection: "row", alignItems: "center", gap: 8 },
  name: { fontSize: 14, color: color.grey_600 },
  field: {
    minHeight: 48,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderColor: color.silver,
    borderRadius: 6,
    backgroundColor: color.light,
    fontSize: 16,
  },
  fixed: { backgroundColor: color.transparent, color: color.grey_600 },
})
