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

/** The duration of the visit. Only this component renders each second, not what is around it. */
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
