/*
 * Draws the controls at the foot of the map: a button back to the own position, a chat button
 * where the support chat is on, and a card for the selected client. The card holds no visit state;
 * the parent hands in the name, the timer and the callbacks, and what is passed decides whether
 * the start button offers a visit, shows a spinner or shows the running time. The only state kept
 * here is the count of unread chat messages, which the chat reports by subscription.
 */
import { memo, type ReactNode, useEffect, useState } from "react"
import { ActivityIndicator, Pressable, StyleSheet, useWindowDimensions, View } from "react-native"
import { Icon, type IconType } from "../../components/icon"
import { Text } from "../../components/text"
import { isRTL, translate } from "../../i18n"
import type { Coordinates } from "../../platform/location/types"
import { supportChat } from "../../platform/support-chat"
import { color } from "../../theme"

type ClientCardProps = {
  /** Somebody is selected. */
  show: boolean
  /**
   * Cut to one line on the card, so a long name can't push the buttons down.
   */
  name: string
  /** In metres. */
  accuracy: number
  /**
   * Used for the chat alone; the card itself shows just the accuracy.
   */
  location: Coordinates
  /**
   * Swaps the content of the start button for a spinner, even over a running timer, and blocks the
   * press.
   */
  isLoading: boolean
  /** How long the running visit lasts. */
  visitTimer?: ReactNode
  /**
   * Offered whether or not a client is selected, as its button stands outside the card.
   */
  flyToMyLocation: () => void
  onViewPress: () => void
  /**
   * Can't fire while a timer is passed or `isLoading` is true, so a second visit isn't started
   * from here during a running one.
   */
  onStartVisitPress: () => void
  onNavigatePress: () => void
}

/** The foot of the map: where am I, help, and what to do with the selected client. */
export const ClientCard = memo(function ClientCard(props: ClientCardProps) {
  const { show, name, accuracy, location, isLoading, visitTimer } = props
  const { height } = useWindowDimensions()
  const [unread, setUnread] = useState(0)
  // What `onUnreadCount` returns becomes the cleanup of the effect, so it has to be a function
  // that ends the subscription. The empty list subscribes once per mount.
  useEffect(() => supportChat.onUnreadCount(setUnread), [])

  // The place is sent before the chat opens, and its failure is swallowed, so that a failed update
  // doesn't keep the chat from opening.
  const openChat = async () => {
    const { latitude, longitude } = location
    // The supporter can help without knowing the place.
    await supportChat.update({ attributes: { location: `${latitude},${longitude}` } }).catch(() => {})
    await supportChat.present()
  }

  // Both outer views are `box-none`: they take no touches themselves, so the map can still be
  // dragged between the buttons. The foot keeps 8% of the window height free below it, 64 of 800.
  // The accuracy is rounded to whole metres, 12.6 to 13.
  return (
    <View pointerEvents="box-none" style={[styles.place, { bottom: height * 0.08 }]}>
      <View pointerEvents="box-none" style={styles.row}>
        <RoundButton
          icon="my-location"
          label={translate("mapViewScreen.myLocation")}
          onPress={props.flyToMyLocation}
        />
        {supportChat.isOn() && (
          <RoundButton
            icon="chat"
            label={translate("mapViewScreen.supportChat")}
            onPress={() => void openChat()}
            badge={unread}
          />
        )}
      </View>
      {show && (
        <View style={styles.card}>
          <Pressable role="link" onPress={props.onViewPress} style={styles.client}>
            <View style={styles.names}>
              <Text numberOfLines={1} style={styles.name}>
                {name}
              </Text>
              <View style={styles.accuracy}>
                <Icon
                  name="satellite-variant"
                  type="MaterialCommunityIcons"
                  size={14}
                  color={color.grey_600}
                />
                <Text numberOfLines={1} style={styles.accuracyText}>
                  {`${translate("mapViewScreen.accurateLocation")} : ${Math.round(accuracy)} m`}
                </Text>
              </View>
            </View>
            <Icon name={isRTL() ? "chevron-back" : "chevron-forward"} size={26} color={color.orangeColor} />
          </Pressable>
          <View style={styles.buttons}>
            <Pressable
              role="button"
              disabled={!!visitTimer || isLoading}
              onPress={props.onStartVisitPress}
              style={[styles.start, !!visitTimer && styles.running]}
            >
              {isLoading ? (
                <ActivityIndicator size="small" color={color.light} />
              ) : (
                visitTimer || <Text tx="mapViewScreen.startVisit" style={styles.startText} />
              )}
            </Pressable>
            <Pressable
              role="button"
              aria-label={translate("mapViewScreen.showTheWay")}
              onPress={props.onNavigatePress}
              style={styles.navigate}
            >
              <Icon name="navigate" size={24} color={color.orangeColor} />
            </Pressable>
          </View>
        </View>
      )}
    </View>
  )
})

type RoundButtonProps = {
  icon: string
  type?: IconType
  /**
   * The button shows just an icon, so this is its name for a screen reader.
   */
  label: string
  onPress: () => void
  /**
   * Drawn when above 0; left out, it counts as 0 and no badge appears.
   */
  badge?: number
}
const RoundButton = ({ icon, type = "MaterialIcons", label, onPress, badge = 0 }: RoundButtonProps) => (
  <Pressable role="button" aria-label={label} onPress={onPress} style={styles.round}>
    <Icon name={icon} type={type} size={24} color={color.dark} />
    {badge > 0 && (
      <View style={styles.badge}>
        <Text style={styles.badgeText}>{badge}</Text>
      </View>
    )}
  </Pressable>
)

const shadow = { boxShadow: "0 2px 8px rgba(0, 0, 0, 0.25)" } as const
/**
 * The two buttons of the card take 82% and 16% of its inner width, and `space-between` turns the
 * other 2% into the gap, so the widths have to change together. Offsets use `start` and `end` so
 * that they follow the reading direction.
 */
const styles = StyleSheet.create({
  place: { position: "absolute", start: "5%", end: "5%", gap: 12 },
  row: { flexDirection: "row", justifyContent: "space-between" },
  round: {
    alignItems: "center",
    justifyContent: "center",
    width: 48,
    height: 48,
    borderRadius: 24,
    backgroundColor: color.light,
    ...shadow,
  },
  badge: {
    position: "absolute",
    top: -4,
    end: -4,
    alignItems: "center",
    minWidth: 20,
    paddingHorizontal: 4,
    borderRadius: 10,
    backgroundColor: color.danger,
  },
  badgeText: { fontSize: 12, lineHeight: 20, fontWeight: "bold", color: color.light },
  card: { gap: 12, padding: 12, borderRadius: 12, backgroundColor: color.light, ...shadow },
  client: { flexDirection: "row", alignItems: "center", minHeight: 48 },
  names: { flex: 1, gap: 2 },
  name: { fontSize: 18, lineHeight: 26, fontWeight: "bold" },
  accuracy: { flexDirection: "row", alignItems: "center", gap: 6 },
  accuracyText: { flexShrink: 1, fontSize: 13, color: color.grey_600 },
  buttons: { flexDirection: "row", justifyContent: "space-between" },
  start: {
    alignItems: "center",
    justifyContent: "center",
    width: "82%",
    height: 52,
    borderRadius: 8,
    backgroundColor: color.orangeColor,
  },
  running: { backgroundColor: color.success },
  startText: { fontSize: 17, fontWeight: "bold", color: color.light },
  navigate: {
    alignItems: "center",
    justifyContent: "center",
    width: "16%",
    height: 52,
    borderRadius: 8,
    backgroundColor: color.gray,
  },
})
