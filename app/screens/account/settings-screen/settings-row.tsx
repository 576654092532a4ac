import { StyleSheet } from "react-native"
import { Icon, type IconType } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { SwitchMark } from "../../../components/switch-mark"
import { Text } from "../../../components/text"
import type { TxKey } from "../../../i18n"
import { color } from "../../../theme"

type SettingsRowProps = {
  icon: string
  iconType?: IconType
  tx?: TxKey
  /** The label, where it is the same in every language. */
  text?: string
  /** The chosen value. */
  value?: number
  /** Makes the row a switch. */
  isOn?: boolean
  onPress: () => void
}

export const SettingsRow = ({
  icon,
  iconType = "MaterialIcons",
  tx,
  text,
  value,
  isOn,
  onPress,
}: SettingsRowProps) => (
  <Pressable
    role={isOn === undefined ? "button" : "switch"}
    aria-checked={isOn}
    onPress={onPress}
    style={({ pressed }) => [styles.row, pressed && styles.pressed]}
  >
    <Icon name={icon} type={iconType} color={color.darkPurple} />
    <Text tx={tx} text={text} style={styles.label} />
    {value !== undefined && <Text style={styles.value}>{value}</Text>}
    {isOn !== undefined && <SwitchMark isOn={isOn} />}
  </Pressable>
)

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 16,
    minHeight: 56,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  pressed: { backgroundColor: color.greyBackground },
  label: { flex: 1, fontSize: 16 },
  value: { fontSize: 16, color: color.palette.MainGray },
})
