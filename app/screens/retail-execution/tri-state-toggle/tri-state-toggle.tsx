import { StyleSheet, View } from "react-native"
import Animated, { type CSSTransitionProperties } from "react-native-reanimated"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { isRTL } from "../../../i18n"
import { color } from "../../../theme"

type Side = { code: string; text: string }

type TriStateToggleProps = {
  /** The question, for a screen reader. */
  label: string
  /** The left one says no, the right one yes. */
  choices: readonly [Side, Side]
  /** The code of the chosen side, or nothing. */
  selected?: string | null
  onChange: (code: string | null) => void
  disabled?: boolean
}

/** A toggle for no and yes, with a position for no answer between them. */
export const TriStateToggle = ({ label, choices, selected, onChange, disabled }: TriStateToggleProps) => {
  const [no, yes] = choices
  const positions = [
    { ...no, color: color.shadeOfRed, ink: color.light },
    { code: null, text: "", color: color.shadeOfGray, ink: color.light },
    { ...yes, color: color.shadeOfGreen, ink: color.text },
  ]
  const chosen = Math.max(0, [no.code, null, yes.code].indexOf(selected ?? null))
  const ink = (index: number) => (index === chosen ? color.text : positions[chosen]?.ink)
  const step = isRTL() ? -width : width
  return (
    <View
      role="radiogroup"
      aria-label={label}
      style={[styles.track, { backgroundColor: positions[chosen]?.color }, disabled && styles.faint]}
    >
      <Animated.View style={[styles.thumb, slide, { transform: [{ translateX: chosen * step }] }]} />
      {positions.map(({ code, text }, index) => (
        <Pressable
          key={index}
          role="radio"
          aria-checked={index === chosen}
          aria-label={text || "–"}
          disabled={disabled}
          hitSlop={{ top: 6, bottom: 6 }}
          onPress={() => onChange(code)}
          style={styles.position}
        >
          {text ? (
            <Text numberOfLines={1} style={[styles.text, { color: ink(index) }]}>
              {text}
            </Text>
          ) : (
            <Icon name="remove" size={16} color={ink(index)} />
          )}
        </Pressable>
      ))}
    </View>
  )
}

const [width, height, edge] = [44, 32, 3]

const slide: CSSTransitionProperties = { transitionProperty: "transform", transitionDuration: 150 }

const styles = StyleSheet.create({
  track: {
    flexDirection: "row",
    width: 3 * width + 2 * edge,
    padding: edge,
    borderRadius: height / 2 + edge,
  },
  thumb: {
    position: "absolute",
    top: edge,
    start: edge,
    width,
    height,
    borderRadius: height / 2,
    backgroundColor: color.light,
  },
  position: { width, height, alignItems: "center", justifyContent: "center" },
  text: { fontSize: 13, fontWeight: "bold" },
  faint: { opacity: 0.5 },
})
