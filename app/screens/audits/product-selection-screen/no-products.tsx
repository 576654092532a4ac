/*
 * Shows a centred notice, a title with a hint below it, which both product lists use as their
 * empty state.
 */
import { StyleSheet, View } from "react-native"
import { Text } from "../../../components/text"

export const NoProducts = () => (
  <View style={styles.notice}>
    <Text tx="productSelection.noProducts" style={styles.title} />
    <Text tx="productSelection.selectProductHint" />
  </View>
)

const styles = StyleSheet.create({
  notice: { alignItems: "center", gap: 8, paddingTop: 120 },
  title: { fontSize: 18, fontWeight: "bold" },
})
