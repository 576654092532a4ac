/*
 * Draws a refresh button above the children, from the same props as React Native's own control. A
 * press only calls `onRefresh`; the spinner and the disabled button depend on `refreshing`, which
 * the caller must turn on and off again. Without `onRefresh`, or with `enabled` set to false, just
 * the children remain, while an `enabled` that is left out counts as on.
 */
import { ActivityIndicator, type RefreshControlProps, StyleSheet, View } from "react-native"
import { color } from "../../theme"
import { Icon } from "../icon"
import { Pressable } from "../pressable"
import { Text } from "../text"

/** In a browser, a list can't be pulled down: a button above it refreshes instead. */
export const RefreshControl = ({ refreshing, onRefresh, enabled, style, children }: RefreshControlProps) => (
  <View style={style}>
    {onRefresh && enabled !== false && (
      <Pressable
        role="button"
        aria-busy={refreshing}
        disabled={refreshing}
        onPress={() => onRefresh()}
        style={({ pressed }) => [styles.line, pressed && styles.pressed]}
      >
        {refreshing ? (
          <ActivityIndicator size="small" color={color.palette.grey_600} />
        ) : (
          <Icon name="refresh" size={16} color={color.palette.grey_600} />
        )}
        <Text tx="common.refresh" style={styles.text} />
      </Pressable>
    )}
    {children}
  </View>
)

const styles = StyleSheet.create({
  line: { flexDirection: "row", alignItems: "center", justifyContent: "center", gap: 6, minHeight: 36 },
  pressed: { opacity: 0.5 },
  text: { fontSize: 13, color: color.palette.grey_600 },
})
