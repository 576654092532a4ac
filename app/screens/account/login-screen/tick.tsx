import { StyleSheet, View } from "react-native"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import type { TxKey } from "../../../i18n"
import { color } from "../../../theme"

type TickProps = { tx: TxKey; isOn: boolean; isLocked?: boolean; tint: string; onPress: () => void }

export const Tick = ({ tx, isOn, isLocked, tint, onPress }: TickProps) => (
  <Pressable
    role="checkbox"
    aria-checked={isOn}
    disabled={isLocked}
    onPress={onPress}
    style={[styles.tick, isLocked && styles.locked]}
  >
    <View style={[styles.mark, { borderColor: tint, backgroundColor: isOn ? tint : color.primaryWhite }]} />
    <Text tx={tx} style={styles.label} />
  </Pressable>
)

const styles = StyleSheet.create({
  tick: { flexDirection: "row", alignItems: "center", gap: 8, minHeight: 48 },
  locked: { opacity: 0.5 },
  mark: { width: 20, height: 20, borderRadius: 10, borderWidth: 1 },
  label: { fontSize: 14 },
})
