import { useState } from "react"
import { StyleSheet, useWindowDimensions, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Button } from "../../../components/button"
import { Dialog, DialogCard } from "../../../components/dialog"
import { HasteShield } from "../../../components/haste-shield"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { VisitTimer } from "../../../components/visit-timer"
import { translate } from "../../../i18n"
import { color, shadows, typography } from "../../../theme"
import { msToTime } from "../../../utils"

/**
 * Whether the running visit is linked to this work order ("unlink"), to another one ("confirmLink") or to
 * none ("link"): the names are those of the next action.
 */
export type VisitType = "unlink" | "confirmLink" | "link"

type StartEndVisitProps = {
  isThereVisit: boolean
  /** The start of the visit in milliseconds. */
  visitTime: number
  loading?: boolean
  visitType?: VisitType
  onPressStartVisit: () => unknown
  onPressEndVisit: () => unknown
  onPressLinkVisit: (mode: "link" | "unlink") => void
}

const green = "#47bc84"
const red = "#d64444"

/** Starts a visit at the client of a work order, shows its duration, ends it, or links it to the order. */
export const StartEndVisit = ({
  isThereVisit,
  visitTime,
  loading = false,
  visitType,
  onPressStartVisit,
  onPressEndVisit,
  onPressLinkVisit,
}: StartEndVisitProps) => {
  const { bottom } = useSafeAreaInsets()
  const { width } = useWindowDimensions()
  const [isAsking, setIsAsking] = useState(false)

  if (!isThereVisit)
    return (
      <Button
        tx="common.startVisit"
        icon="timer-outline"
        kind="outlined"
        color={color.darkPurple}
        isBusy={loading}
        onPress={onPressStartVisit}
        style={[styles.start, { width: width * 0.82, bottom: 25 + bottom }]}
      />
    )

  const isEnd = visitType === "unlink"
  const press = () => {
    if (isEnd) return onPressEndVisit()
    if (visitType === "confirmLink") setIsAsking(true)
    else onPressLinkVisit("link")
  }
  return (
    <View style={[styles.bar, { paddingBottom: 10 + bottom }]}>
      <View style={styles.time}>
        <Text tx="workOrders.workTime" style={styles.label} />
        <VisitTimer
          visitTime={visitTime}
          fullTime={msToTime(Date.now() - visitTime)}
          style={{ color: color.text }}
        />
      </View>
      <Button
        tx={isEnd ? "activitiesTab.endVisit" : "workOrders.linkVisit"}
        color={loading ? color.grayChateau : isEnd ? red : green}
        disabled={loading}
        isBusy={loading}
        onPress={press}
        style={styles.main}
      />
      {/* A hasty second press, right after the visit was started or linked, would end it. */}
      <HasteShield key={visitType} />
      <Dialog isVisible={isAsking} onDismiss={() => setIsAsking(false)}>
        <DialogCard>
          <Pressable
            role="button"
            aria-label={translate("common.close")}
            hitSlop={10}
            onPress={() => setIsAsking(false)}
            style={styles.close}
          >
            <Icon name="close" />
          </Pressable>
          <Icon name="git-compare-outline" size={72} color={green} style={styles.drawing} />
          <Text role="heading" tx="workOrders.anotherLinkVisit" style={styles.question} />
          <Text tx="workOrders.confirmLinkVisit" style={styles.centered} />
          <Button tx="workOrders.keepLastLinkedVisit" kind="outlined" onPress={() => setIsAsking(false)} />
          <Button
            tx="workOrders.yesLinkVisit"
            color={green}
            disabled={loading}
            onPress={() => {
              onPressLinkVisit("link")
              setIsAsking(false)
            }}
          />
        </DialogCard>
      </Dialog>
    </View>
  )
}

const styles = StyleSheet.create({
  start: {
    position: "absolute",
    alignSelf: "center",
    borderRadius: 26,
    backgroundColor: color.light,
    boxShadow: shadows.floating,
  },
  bar: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingTop: 10,
    paddingHorizontal: 16,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: color.line,
    backgroundColor: color.light,
  },
  time: { flex: 1 },
  label: { fontSize: 13, lineHeight: 18, color: color.grey_600 },
  main: { flex: 2 },
  close: { alignSelf: "flex-end" },
  drawing: { alignSelf: "center" },
  question: { fontFamily: typography.bold, fontSize: 17, lineHeight: 25, textAlign: "center" },
  centered: { textAlign: "center" },
})
