import { memo } from "react"
import { Pressable, StyleSheet, View } from "react-native"
import { Icon } from "../../components/icon"
import { Text } from "../../components/text"
import type { RootStore } from "../../models"
import { color } from "../../theme"
import { distanceText } from "../search-screen/texts"

type Client = RootStore["calendarStore"]["allClients"][number]
type MultiSelectedClientProps = {
  client: Client
  showNearByClients: boolean
  onPress: (clientId: string) => void
}

/** A client who can be put on the calendar. */
export const MultiSelectedClient = memo(function MultiSelectedClient({
  client: { client_id, distance, isSelected = false, name },
  showNearByClients,
  onPress,
}: MultiSelectedClientProps) {
  return (
    <Pressable
      role="checkbox"
      aria-checked={isSelected}
      onPress={() => onPress(client_id)}
      style={styles.row}
    >
      <View style={styles.texts}>
        <Text style={styles.name}>{name}</Text>
        {showNearByClients && (
          <Text numberOfLines={2} style={styles.distance}>
            {distanceText(distance)}
          </Text>
        )}
      </View>
      {isSelected && <Icon name="checkmark-circle" size={26} color={color.azureRadiance} />}
    </Pressable>
  )
})

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 60,
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderBottomColor: color.lightGray,
  },
  texts: { flex: 1 },
  name: { fontSize: 16, lineHeight: 23 },
  distance: { fontSize: 13, lineHeight: 19, color: color.grey_600 },
})
