/*
 * Draws the avatar and name of one client as a row of the day's plan. Both props are strings, so
 * memo can skip the row when the screen redraws with the same plan. A long name is cut after two
 * lines.
 */
import { memo } from "react"
import { StyleSheet, View } from "react-native"
import { ClientAvatar } from "../../../components/client-avatar"
import { Text } from "../../../components/text"

type PlansItemsProps = { name: string; avatarColor: string }

/** A client who is planned for the day. */
export const PlansItems = memo(function PlansItems({ name, avatarColor }: PlansItemsProps) {
  return (
    <View style={styles.row}>
      <ClientAvatar name={name} avatarColor={avatarColor} />
      <Text numberOfLines={2} style={styles.name}>
        {name}
      </Text>
    </View>
  )
})

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 14,
    minHeight: 64,
    paddingHorizontal: 16,
    paddingVertical: 8,
  },
  name: { flex: 1, fontSize: 16, lineHeight: 23 },
})
