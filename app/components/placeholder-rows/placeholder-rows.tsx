import { StyleSheet, View } from "react-native"
import { color } from "../../theme"

type PlaceholderRowsProps = { count?: number; tabs?: number; hasPicture?: boolean }

/** Grey rows in place of products, or of other texts, while these are loading. */
export const PlaceholderRows = ({ count = 8, tabs = 0, hasPicture = true }: PlaceholderRowsProps) => (
  <View aria-hidden>
    {tabs > 0 && (
      <View style={styles.tabs}>
        {Array.from({ length: tabs }, (_, tab) => (
          <View key={tab} style={[styles.bar, styles.tab]} />
        ))}
      </View>
    )}
    {Array.from({ length: count }, (_, row) => (
      <View key={row} style={styles.row}>
        <View style={styles.texts}>
          <View style={[styles.bar, styles.title]} />
          <View style={styles.bar} />
          <View style={[styles.bar, styles.short]} />
        </View>
        {hasPicture && <View style={styles.picture} />}
      </View>
    ))}
  </View>
)

const styles = StyleSheet.create({
  tabs: { flexDirection: "row", alignItems: "center", gap: 16, height: 48, paddingHorizontal: 16 },
  tab: { flex: 1, height: 12 },
  row: { flexDirection: "row", alignItems: "center", gap: 16, height: 100, paddingHorizontal: 16 },
  texts: { flex: 1, gap: 10 },
  bar: { height: 8, borderRadius: 4, backgroundColor: color.lightGray },
  title: { width: "60%", height: 14 },
  short: { width: "80%" },
  picture: { width: 80, height: 80, borderRadius: 10, backgroundColor: color.lightGray },
})
