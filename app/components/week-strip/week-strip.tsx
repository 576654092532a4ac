import dayjs from "dayjs"
import { useState } from "react"
import { StyleSheet, View } from "react-native"
import { translate } from "../../i18n"
import { color } from "../../theme"
import { namesOf } from "../calendar"
import { Icon } from "../icon"
import { Pressable } from "../pressable"
import { Text } from "../text"

type WeekStripProps = {
  /** "YYYY-MM-DD". */
  selected: string
  onSelect: (day: string) => void
}

/** One week to choose a day from, this one at first. The arrows turn to the weeks before and after. */
export const WeekStrip = ({ selected, onSelect }: WeekStripProps) => {
  const [sunday, setSunday] = useState(() => dayjs().startOf("week"))
  const names = namesOf("weekday", "short", 7)
  return (
    <View style={styles.strip}>
      <Arrow isNext={false} onPress={() => setSunday(sunday.subtract(1, "week"))} />
      <View role="tablist" style={styles.days}>
        {names.map((name, index) => {
          const day = sunday.add(index, "day")
          const key = day.format("YYYY-MM-DD")
          const isSelected = key === selected
          return (
            <Pressable
              key={name}
              role="tab"
              aria-selected={isSelected}
              aria-label={`${name} ${day.date()}`}
              onPress={() => onSelect(key)}
              style={[styles.day, isSelected && styles.selected]}
            >
              <Text numberOfLines={1} adjustsFontSizeToFit style={[styles.name, isSelected && styles.ink]}>
                {name}
              </Text>
              <Text style={styles.number}>{day.date()}</Text>
            </Pressable>
          )
        })}
      </View>
      <Arrow isNext onPress={() => setSunday(sunday.add(1, "week"))} />
    </View>
  )
}

const Arrow = ({ isNext, onPress }: { isNext: boolean; onPress: () => void }) => (
  <Pressable
    role="button"
    aria-label={translate(isNext ? "common.next" : "common.previous")}
    onPress={onPress}
    hitSlop={8}
    style={styles.arrow}
  >
    <Icon name={isNext ? "chevron-forward" : "chevron-back"} size={22} />
  </Pressable>
)

const styles = StyleSheet.create({
  strip: { flexDirection: "row", alignItems: "center", paddingVertical: 8 },
  days: { flex: 1, flexDirection: "row" },
  arrow: { alignItems: "center", justifyContent: "center", width: 32, height: 60 },
  day: { flex: 1, alignItems: "center", justifyContent: "center", gap: 4, height: 60, borderRadius: 10 },
  selected: { backgroundColor: color.orangeColor },
  name: { fontSize: 11, lineHeight: 16, color: color.grey_600 },
  number: { fontSize: 17, lineHeight: 24, fontWeight: "bold" },
  ink: { color: color.dark },
})
