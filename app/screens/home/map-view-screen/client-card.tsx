/*
 * Draws the controls over the bottom of the map. The row of round buttons is there whether or not
 * a client is selected; the card with the client's name and actions comes below it when one is.
 * The parent owns the selection and the visit and passes them in with the handlers, while this
 * component itself looks after the support chat and its count of unread messages.
 */
import { type ReactNode, useEffect, useState } from "react"
import { StyleSheet, View } from "react-native"
import { Button } from "../../../components/button"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { RoundButton } from "../../../components/round-button"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import type { Coordinates } from "../../../platform/location/types"
import { supportChat } from "../../../platform/support-chat"
import { color, shadows } from "../../../theme"
import { showTryAgain } from "../../../utils"
import { CLIENT_CARD_HEIGHT, SEARCH_BAR_WIDTH, useHomeLayout } from "./layout"

/**
 * What the parent provides. The accuracy and the timer come as ready elements, and the position as
 * a function, so the card needn't know where they come from.
 */
type ClientCardProps = {
  /** Whether a client is selected: the card shows only then. */
  show: boolean
  name: string
  /** The accuracy of the position: a component, so that a new position redraws only this text. */
  accuracy: ReactNode
  /** The representative's position, sent to the support chat. */
  location: () => Coordinates
  /**
   * Makes the start button busy. It wins over visitTimer: while this is true the button shows,
   * even if a timer is given.
   */
  isLoading: boolean
  /** The duration of the running visit. */
  visitTimer?: ReactNode
  /**
   * Called by the round location button, which works without a selected client.
   */
  flyToMyLocation: () => void
  /**
   * Called by a press on the upper part of the card, with the name and the accuracy.
   */
  onViewPress: () => void
  /**
   * Can be called only while the start button shows, so not while a running visit's timer stands
   * in its place.
   */
  onStartVisitPress: () => void
  /**
   * Called by the button beside the start button, which stays in place during a visit.
   */
  onNavigatePress: () => void
}

/** The bottom of the map: the phone's position, the support chat, and the actions for the selected client. */
export const ClientCard = (props: ClientCardProps) => {
  const { show, name, accuracy, location, isLoading, visitTimer } = props
  const { cardBottom } = useHomeLayout()
  // Feeds both the badge and the label of the chat button. The badge is hidden from screen
  // readers, so the label has to carry the number: with 3 unread messages it ends in ", 3", with
  // none nothing is added.
  const [unread, setUnread] = useState(0)
  // Subscribes once, on mounting. What onUnreadCount returns is handed to React as the effect's
  // cleanup, so it has to be a function that ends the subscription, or nothing.
  useEffect(() => supportChat.onUnreadCount(setUnread), [])

  const openChat = async () => {
    // The position is read at the press, not at the last render, so it's as fresh as the caller
    // can give. It's sent before the chat opens, and the chat waits for that attempt to end.
    const { latitude, longitude } = location()
    // The chat opens even if the location couldn't be sent.
    await supportChat.update({ attributes: { location: `${latitude},${longitude}` } }).catch(() => {})
    // A chat that doesn't open is reported by a false result here, and the user is asked to try
    // again.
    if (!(await supportChat.present())) showTryAgain()
  }

  // The outer view and the row take no touches themselves, so the map can still be moved in the
  // space between the buttons. The card, when shown, does take them.
  return (
    <View pointerEvents="box-none" style={[styles.place, { bottom: cardBottom }]}>
      <View pointerEvents="box-none" style={styles.row}>
        <RoundButton
          icon="my-location"
          type="MaterialIcons"
          isLight
          label={translate("mapViewScreen.myLocation")}
          onPress={props.flyToMyLocation}
        />
        {supportChat.isOn() && (
          <View>
            <RoundButton
              icon="chat"
              type="MaterialIcons"
              isLight
              label={`${translate("mapViewScreen.supportChat")}${unread ? `, ${unread}` : ""}`}
              onPress={openChat}
            />
            {unread > 0 && (
              <View aria-hidden pointerEvents="none" style={styles.badge}>
                <Text style={styles.badgeText}>{unread}</Text>
              </View>
            )}
          </View>
        )}
      </View>
      {show && (
        <View style={styles.card}>
          <Pressable
            role="link"
            onPress={props.onViewPress}
            style={({ pressed }) => [styles.client, pressed && styles.pressed]}
          >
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
                {accuracy}
              </View>
            </View>
            <Icon name="chevron-forward" size={26} color={color.orangeColor} />
          </Pressable>
          <View style={styles.buttons}>
            {visitTimer && !isLoading ? (
              <View style={[styles.start, styles.running]}>{visitTimer}</View>
            ) : (
              <Button
                tx="mapViewScreen.startVisit"
                isBusy={isLoading}
                onPress={props.onStartVisitPress}
                style={styles.start}
              />
            )}
            <Pressable
              role="button"
              aria-label={translate("mapViewScreen.showTheWay")}
              onPress={props.onNavigatePress}
              style={({ pressed }) => [styles.navigate, pressed && styles.pressed]}
            >
              <Icon name="navigate" size={24} color={color.orangeColor} />
            </Pressable>
          </View>
        </View>
      )}
    </View>
  )
}

/**
 * The start button and the navigation button take 82% and 16% of the width, and space-between
 * turns the remaining 2% into the gap. The running timer uses the start style as well, so the row
 * keeps its size when a visit begins. The badge sits 4 outside the corner of its button, at the
 * end side, so it changes sides with the writing direction.
 */
const styles = StyleSheet.create({
  pressed: { opacity: 0.7 },
  place: { position: "absolute", start: "5%", width: SEARCH_BAR_WIDTH, gap: 12 },
  row: { flexDirection: "row", justifyContent: "space-between" },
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
  card: {
    justifyContent: "space-between",
    height: CLIENT_CARD_HEIGHT,
    padding: 12,
    borderRadius: 12,
    backgroundColor: color.light,
    boxShadow: shadows.floating,
  },
  client: { flexDirection: "row", alignItems: "center", minHeight: 48 },
  names: { flex: 1, gap: 2 },
  name: { fontSize: 18, lineHeight: 26, fontWeight: "bold" },
  accuracy: { flexDirection: "row", alignItems: "center", gap: 6 },
  buttons: { flexDirection: "row", justifyContent: "space-between" },
  start: { width: "82%", height: 48 },
  running: {
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 8,
    backgroundColor: color.success,
  },
  navigate: {
    alignItems: "center",
    justifyContent: "center",
    width: "16%",
    minWidth: 44,
    height: 48,
    borderRadius: 8,
    backgroundColor: color.gray,
  },
})
