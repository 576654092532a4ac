import { ActivityIndicator, StyleSheet, View } from "react-native"
import { Text } from "../../components/text"
import type { TxKey } from "../../i18n"
import { color } from "../../theme"

/** Shown while a report is loading. */
export const Waiting = ({ tx }: { tx?: TxKey }) => (
  <View role="status" style={styles.waiting}>
    <ActivityIndicator size="large" color={color.primary} />
    {tx && <Text tx={tx} />}
  </View>
)

const styles = StyleSheet.create({
  waiting: { flex: 1, alignItems: "center", justifyContent: "center", gap: 16 },
})
