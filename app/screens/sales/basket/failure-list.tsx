/*
 * Renders a row with a warning icon for each reason, in the given order, and nothing for an empty
 * list.
 */
import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Text } from "../../../components/text"
import { color, typography } from "../../../theme"

/** The back office's reasons for refusing the document. */
export const FailureList = ({ reasons }: { reasons: readonly string[] }) =>
  reasons.map((reason, index) => (
    <View key={index} style={styles.row}>
      <Icon name="alert-circle" size={22} color={color.danger} />
      <Text style={styles.reason}>{reason}</Text>
    </View>
  ))

/**
 * `flex: 1` lets a long reason wrap beside its icon.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 10, paddingVertical: 8 },
  reason: { flex: 1, fontFamily: typography.bold, fontSize: 15, lineHeight: 22 },
})
