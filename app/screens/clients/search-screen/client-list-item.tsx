import { StyleSheet, View } from "react-native"
import { ClientAvatar } from "../../../components/client-avatar"
import { ClientPlace } from "../../../components/client-place"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color } from "../../../theme"

type ClientListItemProps = {
  clientName: string
  avatarColor: string
  isLocationVerified: boolean
  /** From the phone, in meters. */
  distance?: number | null
  latitude?: number | null
  longitude?: number | null
  formattedAddress?: string | null
  city?: string | null
  /** Whether changes of the client still have to be sent. */
  isWaiting?: boolean
  /** Why the back office refused the changes. */
  refusal?: string
  /** Whether lists are sorted by distance, and show it. */
  showNearByClients: boolean
  /** Left out for a client who can't be chosen yet. */
  handlePressClient?: () => void
}

export const ClientListItem = ({
  clientName,
  avatarColor,
  isLocationVerified,
  distance,
  latitude,
  longitude,
  formattedAddress: formatted_address,
  city,
  isWaiting = false,
  refusal,
  showNearByClients,
  handlePressClient,
}: ClientListItemProps) => (
  <Pressable
    role="button"
    disabled={!handlePressClient}
    onPress={handlePressClient}
    style={({ pressed }) => [styles.row, pressed && styles.pressed]}
  >
    <ClientAvatar name={clientName} avatarColor={avatarColor} isLocationVerified={isLocationVerified} />
    <View style={styles.texts}>
      <Text style={styles.name} numberOfLines={2}>
        {clientName}
      </Text>
      {isWaiting ? (
        <Waiting refusal={refusal} />
      ) : (
        <ClientPlace
          client={{ distance, latitude, longitude, formatted_address, city }}
          showNearByClients={showNearByClients}
        />
      )}
    </View>
  </Pressable>
)

const Waiting = ({ refusal }: { refusal: string | undefined }) => (
  <View style={styles.waiting}>
    <Icon
      name={refusal ? "alert-circle-outline" : "time-outline"}
      size={14}
      color={refusal ? color.danger : color.palette.grey_500}
    />
    <Text
      text={refusal ?? translate("common.waitingToBeSent")}
      numberOfLines={1}
      style={[styles.where, refusal && styles.refusal]}
    />
  </View>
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
  where: { fontSize: 12, lineHeight: 17, color: color.palette.grey_500 },
  refusal: { flex: 1, color: color.danger },
  waiting: { flexDirection: "row", alignItems: "center", gap: 4 },
})
