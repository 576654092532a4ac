/*
 * Draws the picture, names, time and state of one request as siblings in a fragment, so the parent
 * must supply the flex row that lays them out. It holds no state: apart from the reading
 * direction, what it shows comes in as numbers, strings and booleans, which is what lets the
 * shallow comparison of memo skip a redraw.
 */
import { Image } from "expo-image"
import { memo } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Text } from "../../../components/text"
import { isRTL } from "../../../i18n"
import { color, typography } from "../../../theme"

/**
 * The picture and both names may be missing. Without a client name its line is left out, so the
 * request name stands alone.
 */
type UnsyncedItemProps = {
  thumbnail?: number
  requestName?: string
  clientName?: string
  unsyncedRequestTime: string
  isSyncing: boolean
  /** Whether the details of the request are open. */
  isActive: boolean
  isSentToServer: boolean
}

/** The closed part of a row. Memoised, so that it isn't drawn again while other requests are being sent. */
export const UnsyncedItem = memo(function UnsyncedItem({
  thumbnail,
  requestName,
  clientName,
  unsyncedRequestTime,
  isSyncing,
  isActive,
  isSentToServer,
}: UnsyncedItemProps) {
  // A closed row points to the end of the line, which is on the left in a right-to-left language.
  // The icon is picked by name, so the layout wouldn't turn it by itself.
  const closed = isRTL() ? "chevron-left" : "chevron-right"
  return (
    <>
      <Image source={thumbnail} style={styles.thumbnail} />
      <View style={styles.texts}>
        <Text style={styles.name}>{requestName}</Text>
        {!!clientName && (
          <Text style={styles.client} numberOfLines={1}>
            {clientName}
          </Text>
        )}
      </View>
      <View style={styles.end}>
        <Text style={styles.time}>{unsyncedRequestTime}</Text>
        {isSentToServer && (
          <View style={styles.sent}>
            <Icon name="checkmark-circle" size={14} color={color.success} />
            <Text tx="unsynedReuestScreen.sentToServer" style={styles.sentText} />
          </View>
        )}
      </View>
      <View style={styles.state}>
        {isSyncing ? (
          <ActivityIndicator size="small" color={color.loadingColor} />
        ) : (
          <Icon
            type="FontAwesome5"
            name={isActive ? "chevron-down" : closed}
            size={14}
            color={color.palette.MainGray}
          />
        )}
      </View>
    </>
  )
})

/**
 * The state column keeps its width of 20 whether it holds the spinner or the chevron of 14, so the
 * texts don't shift when a request starts to be sent.
 */
const styles = StyleSheet.create({
  thumbnail: { width: 36, height: 36, borderRadius: 18 },
  texts: { flex: 1 },
  name: { fontFamily: typography.primary, fontSize: 15 },
  client: { fontSize: 13, color: color.palette.DarkMainGrey },
  end: { alignItems: "flex-end", gap: 2 },
  time: { fontSize: 12, color: color.palette.DarkMainGrey },
  sent: { flexDirection: "row", alignItems: "center", gap: 4 },
  sentText: { fontSize: 12, color: color.palette.DarkMainGrey },
  state: { width: 20, alignItems: "center" },
})
