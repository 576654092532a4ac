/*
 * Starts and ends the working day. `useWorkingDay` gets the actions of the parent and answers
 * whether the state of the day is known, whether the day is open and how long it has lasted. From
 * this the component draws nothing, a bar with the hours, or an overlay that offers to start the
 * day or log out. Starting, ending and logging out all pass through `ask`, so none of them happens
 * on a single tap.
 */
import { Image } from "expo-image"
import type { ReactNode } from "react"
import { ActivityIndicator, Pressable, StyleSheet, View } from "react-native"
import { Icon } from "../../components/icon"
import { images } from "../../components/images"
import { Text } from "../../components/text"
import { isRTL, type TxKey, translate } from "../../i18n"
import type { Coordinates } from "../../platform/location/types"
import { color } from "../../theme"
import { showAlert } from "../../utils"
import { useWorkingDay, type WorkingDayActions } from "./use-working-day"

/**
 * The actions that belong to `WorkingDayActions` aren't used here; they go on to the hook as they
 * are.
 */
type StartEndDateProps = WorkingDayActions & {
  geolocation: Coordinates
  /**
   * Lifts the need for a known position, but not the need for a connection.
   */
  repCanStartDayWithoutGpsSignal: boolean
  isConnected: boolean
  /**
   * A running visit blocks the end of the day, so it has to be ended first.
   */
  hasVisit: boolean
  logout: () => unknown
}

/**
 * `act` runs on the confirming button alone; "no" just closes the question. Its result is dropped,
 * so `act` has to deal with its own failures.
 */
const ask = (message: TxKey, confirm: TxKey, act: () => unknown) =>
  showAlert({
    title: "Orvanta Pro",
    message: translate(message),
    buttons: [
      { text: translate("common.no"), style: "cancel" },
      { text: translate(confirm), onPress: () => void act() },
    ],
  })

/** Until the day is started, nothing but its start can be had; then a thin bar counts the hours. */
export const StartEndDate = ({
  geolocation,
  repCanStartDayWithoutGpsSignal,
  isConnected,
  hasVisit,
  logout,
  ...actions
}: StartEndDateProps) => {
  const { isKnown, isOpen, totalWorkingTime, isLoading, _startTimeWorking, _optionalEndTimeWorking } =
    useWorkingDay(actions)
  // Without this, an open day would be covered by the start overlay until its state is known.
  if (!isKnown) return null

  if (isOpen) {
    // Ending needs a connection and no running visit. Otherwise the button is disabled and its
    // icon turns grey.
    const canEnd = isConnected && !hasVisit
    // The hours are empty until the hook has worked them out; a spinner holds their place.
    return (
      <View style={styles.bar}>
        <Text tx="mapViewScreen.workday" style={styles.barText} />
        {totalWorkingTime ? (
          <Text style={styles.hours}>{totalWorkingTime}</Text>
        ) : (
          <ActivityIndicator size="small" color={color.primary} />
        )}
        <Pressable
          role="button"
          aria-label={translate("mapViewScreen.endDay")}
          disabled={!canEnd || isLoading}
          onPress={() => ask("mapViewScreen.endDayMessage", "mapViewScreen.endDay", _optionalEndTimeWorking)}
          style={styles.stop}
        >
          {isLoading ? (
            <ActivityIndicator size="small" color={color.danger} />
          ) : (
            <Icon name="stop-circle" size={30} color={canEnd ? color.danger : color.silverChalice} />
          )}
        </Pressable>
      </View>
    )
  }

  // Checks the position before it asks, so that nobody confirms a start that is then refused.
  const _onPressStartDay = () => {
    // Coordinates of 0 and 0 mean that no position has come in yet.
    const isPositionKnown = geolocation.latitude !== 0 && geolocation.longitude !== 0
    if (isPositionKnown || repCanStartDayWithoutGpsSignal) {
      return ask("mapViewScreen.startDayMessage", "mapViewScreen.startDay", _startTimeWorking)
    }
    // Reached without a position and without the permission: the message has one button, and
    // nothing is started.
    showAlert({
      title: "Orvanta Pro",
      message: translate("common.cannotStartDayWithoutGPS"),
      buttons: [{ text: translate("common.ok"), style: "cancel" }],
      cancelable: true,
    })
  }

  // Uses the clock of the phone: 11:59 gives hour 11 and "good morning", 12:00 gives 12 and "good
  // afternoon".
  const isMorning = new Date().getHours() < 12
  // Fills the whole parent and so keeps what lies below out of reach. Without a connection the
  // start is disabled, but logging out isn't, so there is still a way out.
  return (
    <View style={styles.overlay}>
      {!isConnected && <Text role="alert" tx="mapViewScreen.startDayNoInternet" style={styles.offline} />}
      <View style={styles.box}>
        <Image source={images.logo} style={styles.logo} contentFit="contain" />
        <Text
          role="heading"
          tx={isMorning ? "mapViewScreen.goodMorning" : "mapViewScreen.goodAfternoon"}
          style={styles.greeting}
        />
        <Text tx="mapViewScreen.startDayAlertText1" style={styles.explanation} />
        <Button
          tx="mapViewScreen.StartDay"
          disabled={!isConnected || isLoading}
          fill={isConnected ? color.success : color.silverChalice}
          onPress={_onPressStartDay}
        >
          {isLoading ? (
            <ActivityIndicator size="small" color={color.light} />
          ) : (
            <Icon name="play" size={20} color={color.light} style={isRTL() && styles.mirrored} />
          )}
        </Button>
        <Button
          tx="darwerContent.logingOut"
          disabled={isLoading}
          onPress={() => ask("darwerContent.logoutAlert", "darwerContent.logingOut", logout)}
        />
      </View>
    </View>
  )
}

type ButtonProps = {
  tx: TxKey
  disabled: boolean
  /** Without one, the button is only its text. */
  fill?: string
  onPress: () => void
  /**
   * Drawn before the text, as the start button does with its icon or spinner.
   */
  children?: ReactNode
}
/**
 * `fill` also picks the colour of the text: light on a filled button, the danger colour on a bare
 * one.
 */
const Button = ({ tx, disabled, fill, onPress, children }: ButtonProps) => (
  <Pressable
    role="button"
    disabled={disabled}
    onPress={onPress}
    style={[styles.button, { backgroundColor: fill }]}
  >
    {children}
    <Text tx={tx} style={[styles.buttonText, { color: fill ? color.light : color.danger }]} />
  </Pressable>
)

/**
 * `mirrored` flips the play icon, whose triangle has to point along the reading direction.
 */
const styles = StyleSheet.create({
  bar: {
    position: "absolute",
    bottom: 0,
    start: 0,
    end: 0,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    height: 48,
    backgroundColor: color.light,
    boxShadow: "0 -1px 4px rgba(0, 0, 0, 0.15)",
  },
  barText: { fontSize: 15 },
  hours: { fontSize: 16, fontWeight: "bold" },
  stop: { alignItems: "center", justifyContent: "center", width: 56, height: 48 },
  overlay: {
    ...StyleSheet.absoluteFill,
    alignItems: "center",
    justifyContent: "center",
    gap: 16,
    padding: 24,
    backgroundColor: "rgba(0, 0, 0, 0.6)",
  },
  offline: { fontSize: 16, fontWeight: "bold", color: color.light, textAlign: "center" },
  box: {
    alignItems: "center",
    gap: 16,
    width: "100%",
    maxWidth: 420,
    padding: 24,
    borderRadius: 16,
    backgroundColor: color.light,
  },
  logo: { width: 75, height: 75 },
  greeting: { fontSize: 22, lineHeight: 30, fontWeight: "bold" },
  explanation: { fontSize: 15, lineHeight: 23, textAlign: "center", color: color.charcoal },
  button: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 8,
    alignSelf: "stretch",
    minHeight: 52,
    borderRadius: 8,
  },
  buttonText: { fontSize: 17, fontWeight: "bold" },
  mirrored: { transform: [{ scaleX: -1 }] },
})
