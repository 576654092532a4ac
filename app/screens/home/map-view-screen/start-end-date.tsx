/*
 * Keeps the home screen's content hidden behind a start dialog until a working day is open, then
 * shows the content with a bar along the bottom. `useWorkingDay` holds the day and does the
 * starting and ending, while the code here decides which controls are shown and when they can be
 * pressed. Both actions pass through `ask`, so neither begins without a confirmation. Until the
 * stored day has been read, neither the dialog nor the bar is drawn, so the dialog doesn't flash
 * up during a day that is already running.
 */
import { Image } from "expo-image"
import { type ReactNode, useEffect } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Button } from "../../../components/button"
import { DialogCard } from "../../../components/dialog"
import { Hideable } from "../../../components/hideable"
import { Icon } from "../../../components/icon"
import { images } from "../../../components/images"
import { useNavigation } from "../../../components/navigating"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { type TxKey, translate } from "../../../i18n"
import type { Coordinates } from "../../../platform/location/types"
import { color } from "../../../theme"
import { confirmed, showAlert } from "../../../utils"
import { DAY_BAR_HEIGHT } from "./layout"
import { useWorkingDay, type WorkingDayActions } from "./use-working-day"

/**
 * Besides what is needed for drawing, this carries the actions of `useWorkingDay`, so one set of
 * props serves both the hook and `Day`.
 */
type StartEndDateProps = WorkingDayActions & {
  /** The representative's position at the start of the day. */
  geolocation: () => Coordinates
  /**
   * Lets the day start even when the position has a coordinate of 0.
   */
  repCanStartDayWithoutGpsSignal: boolean
  /**
   * Without a connection, both the start and the stop button are disabled. Signing out stays
   * possible.
   */
  isConnected: boolean
  /**
   * Blocks only the end of the day. The start button doesn't look at it.
   */
  hasVisit: boolean
  logout: () => unknown
  /** Available only during the working day. */
  children: ReactNode
}

/**
 * Does nothing if the question is declined. The result of `act` is dropped, so `act` has to report
 * its own failures, as the two actions of `useWorkingDay` do.
 */
const ask = async (messageTx: TxKey, yesTx: TxKey, act: () => unknown) => {
  // Not awaited: if the back office doesn't answer, the button must stay usable.
  if (await confirmed({ title: "Orvanta Pro", messageTx, yesTx })) void act()
}

/** Hides its children until the working day is started. Then a thin bar shows the hours worked. */
export const StartEndDate = ({ children, ...props }: StartEndDateProps) => {
  // `props` is a new object in each render. That is harmless, since the hook keeps the latest
  // actions in a ref and its effects don't depend on them.
  const day = useWorkingDay(props)
  const { isKnown, isOpen } = day
  const navigation = useNavigation()
  // The menu opens with a swipe only during the working day.
  useEffect(() => navigation.setOptions({ swipeEnabled: isOpen } as object), [navigation, isOpen])
  return (
    <>
      <Hideable isHidden={!isOpen} style={StyleSheet.absoluteFill}>
        {children}
      </Hideable>
      {isKnown && <Day {...props} {...day} />}
    </>
  )
}

/**
 * The return type of the hook is part of these props, so a value added there reaches `Day` without
 * a change here.
 */
type DayProps = Omit<StartEndDateProps, "children"> & ReturnType<typeof useWorkingDay>

/**
 * Draws the bar while the day is open and the start dialog otherwise. In both, `isLoading`
 * disables the button that would start or end the day and puts a busy sign on it.
 */
const Day = ({
  geolocation,
  repCanStartDayWithoutGpsSignal,
  isConnected,
  hasVisit,
  logout,
  isOpen,
  totalWorkingTime,
  isLoading,
  _startTimeWorking,
  _optionalEndTimeWorking,
}: DayProps) => {
  const { bottom } = useSafeAreaInsets()
  if (isOpen) {
    // Connected with no visit gives a red stop button. A running visit or a lost connection turns
    // it grey and disables it.
    const canEnd = isConnected && !hasVisit
    // The bar grows by the inset and pads by the same amount, so its controls keep the full
    // `DAY_BAR_HEIGHT`. With an inset of 34, the bar is 34 higher and those 34 stay empty. The
    // hours are first set by a timer a second after the day opens, and until then a spinner takes
    // their place.
    return (
      <View style={[styles.bar, { height: DAY_BAR_HEIGHT + bottom, paddingBottom: bottom }]}>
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

  const _onPressStartDay = () => {
    // Read at the moment of the press, so a position found after the dialog was drawn still
    // counts.
    const { latitude, longitude } = geolocation()
    // Both coordinates must differ from 0 to count as a position. 31.9, 35.9 leads to the question
    // at once, while 0, 0 does so only if the representative may start without a signal.
    if ((latitude !== 0 && longitude !== 0) || repCanStartDayWithoutGpsSignal) {
      return ask("mapViewScreen.startDayMessage", "mapViewScreen.startDay", _startTimeWorking)
    }
    // The day isn't started here. The representative can press the button again once there is a
    // position.
    return showAlert({
      title: "Orvanta Pro",
      message: translate("common.cannotStartDayWithoutGPS"),
      cancelable: true,
    })
  }

  // Uses the phone's local hour: 11:59 is still morning, and 12:00 is afternoon. It is worked out
  // during drawing, so an open dialog changes its greeting only when it is drawn again.
  const isMorning = new Date().getHours() < 12
  return (
    <View aria-modal style={styles.overlay}>
      {!isConnected && <Text role="alert" tx="mapViewScreen.startDayNoInternet" style={styles.offline} />}
      <DialogCard style={styles.box}>
        <Image source={images.logo} style={styles.logo} contentFit="contain" />
        <Text
          role="heading"
          tx={isMorning ? "mapViewScreen.goodMorning" : "mapViewScreen.goodAfternoon"}
          style={styles.greeting}
        />
        <Text tx="mapViewScreen.startDayAlertText1" style={styles.explanation} />
        <View style={styles.buttons}>
          <Button
            kind="plain"
            tx="darwerContent.logingOut"
            color={color.danger}
            disabled={isLoading}
            onPress={logout}
            style={styles.logout}
          />
          <Button
            tx="mapViewScreen.StartDay"
            icon="play"
            color={color.success}
            disabled={!isConnected || isLoading}
            isBusy={isLoading}
            onPress={_onPressStartDay}
            style={styles.start}
          />
        </View>
      </DialogCard>
    </View>
  )
}

/**
 * The bar and the overlay are positioned absolutely, so they lie over the children and take no
 * room from them. In the dialog, the start button fills the width that the sign-out button leaves.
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
    padding: 16,
    backgroundColor: "rgba(0, 0, 0, 0.6)",
  },
  // On a small phone, this text covers the search field.
  offline: {
    paddingVertical: 6,
    paddingHorizontal: 12,
    borderRadius: 8,
    fontSize: 16,
    lineHeight: 24,
    fontWeight: "bold",
    textAlign: "center",
    color: color.light,
    backgroundColor: color.dark,
  },
  box: { alignItems: "center", width: "100%" },
  logo: { width: 75, height: 75 },
  greeting: { fontSize: 22, lineHeight: 30, fontWeight: "bold" },
  explanation: { fontSize: 15, lineHeight: 23, textAlign: "center", color: color.charcoal },
  buttons: { flexDirection: "row", gap: 8, alignSelf: "stretch" },
  logout: { paddingHorizontal: 10 },
  start: { flex: 1 },
})
