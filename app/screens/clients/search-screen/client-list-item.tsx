import { Pressable, StyleSheet, View } from "react-native"
import { ClientAvatar } from "../../../components/client-avatar"
import { Text } from "../../../components/text"
import { color } from "../../../theme"
import { awayText } from "../../../utils"

type ClientListItemProps = {
  clientName: string
  avatarColor: string
  isLocationVerified: boolean
  /** From the phone, in metres. */
  distance?: number | null
  latitude?: number | null
  longitude?: number | null
  /** Lists begin with the nearest, and tell how far each is. */
  showNearByClients: boolean
  handlePressClient: () => void
}

export const ClientListItem = ({
  clientName,
  avatarColor,
  isLocationVerified,
  distance,
  latitude,
  longitude,
  showNearByClients,
  handlePressClient,
}: ClientListItemProps) => (
  <Pressable
    role="button"
    onPress={handlePressClient}
    style={({ pressed }) => [styles.row, pressed && styles.pressed]}
  >
    <ClientAvatar name={clientName} avatarColor={avatarColor} isLocationVerified={isLocationVerified} />
    <View style={styles.texts}>
      <Text style={styles.name} numberOfLines={2}>
        {clientName}
      </Text>
      {showNearByClients && (
        <Text style={styles.distance}>{awayText({ distance, latitude, longitude })}</Text>
      )}
    </View>
  </Pressable>
)

export const rowHeight = 65

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 14,
    height: rowHeight,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  pressed: { backgroundColor: color.greyBackground },
  texts: { flex: 1 },
  name: { fontSize: 15, lineHeight: 21 },
  distance: { fontSize: 12, lineHeight: 17, color: color.palette.grey_500 },
})
