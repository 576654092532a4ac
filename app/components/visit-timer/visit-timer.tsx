import { memo, useEffect, useState } from "react"
import { type StyleProp, StyleSheet, type TextStyle } from "react-native"
import { color } from "../../theme"
import { msToTime } from "../../utils/dates"
import { Text } from "../text"

type VisitTimerProps = {
  /** The start in milliseconds. */
  visitTime: number | string
  /** Shown until the first second has passed. */
  fullTime: string
  style?: StyleProp<TextStyle>
}

/** How long the visit lasts. It draws itself anew each second, so nothing around it has to. */
export const VisitTimer = memo(function VisitTimer({ visitTime, fullTime, style }: VisitTimerProps) {
  const [time, setTime] = useState(fullTime)
  useEffect(() => {
    const timer = setInterval(() => setTime(msToTime(Date.now() - Number(visitTime))), 1000)
    return () => clearInterval(timer)
  }, [visitTime])
  return (
    <Text role="timer" style={[styles.text, style]}>
      {time}
    </Text>
  )
})

const styles = StyleSheet.create({
  text: { fontSize: 16, fontWeight: "bold", color: color.light },
})
