import AntDesign from "@expo/vector-icons/AntDesign"
import EvilIcons from "@expo/vector-icons/EvilIcons"
import Feather from "@expo/vector-icons/Feather"
import FontAwesome from "@expo/vector-icons/FontAwesome"
import FontAwesome5 from "@expo/vector-icons/FontAwesome5"
import Ionicons from "@expo/vector-icons/Ionicons"
import MaterialCommunityIcons from "@expo/vector-icons/MaterialCommunityIcons"
import MaterialIcons from "@expo/vector-icons/MaterialIcons"
import type { ComponentType } from "react"
import { type StyleProp, StyleSheet, type TextStyle } from "react-native"
import { isRTL, type TxKey, translate } from "../../i18n"
import { color } from "../../theme"

const families = {
  AntDesign,
  EvilIcons,
  Feather,
  FontAwesome,
  FontAwesome5,
  Ionicons,
  MaterialCommunityIcons,
  MaterialIcons,
}

export type IconType = keyof typeof families

/** Older names of Ionicons carried the platform in front. */
const currentName = (name: string) => name.replace(/^(ios|md)-/, "")

/** Swaps "forward" and "back" in Arabic. Names with "left" or "right" stay as they are. */
const directed = (name: string) =>
  isRTL() ? name.replace(/-(forward|back)$/, (_, way) => (way === "back" ? "-forward" : "-back")) : name

/** These point onwards, too, but have no counterpart that points the other way. */
const oneWay = new Set(["send", "exit-outline"])

const meanings: Readonly<Record<string, TxKey>> = {
  menu: "componentsTranslations.showMenu",
  close: "common.close",
  "dots-horizontal": "common.moreOptions",
  printer: "bluetooth.print",
  sync: "invoiceReturnScreen.sync",
}

/** What a screen reader calls a control that shows only an icon, if the caller gives it no label. */
export const iconLabel = (name: string) => {
  const glyph = currentName(name)
  const meaning = meanings[glyph]
  return meaning ? translate(meaning) : glyph.replaceAll("-", " ")
}

type IconProps = {
  name: string
  type?: IconType
  size?: number
  color?: string
  style?: StyleProp<TextStyle>
}

/** An icon, hidden from screen readers: the control around it has the label. */
export const Icon = ({ name, type = "Ionicons", size = 24, color: tint = color.dark, style }: IconProps) => {
  // The families differ only in the names that they accept, and `name` can be any text here.
  const Glyph = families[type] as ComponentType<IconProps & { "aria-hidden": boolean }>
  const glyph = currentName(name)
  const mirrored = isRTL() && oneWay.has(glyph) && styles.mirrored
  return <Glyph aria-hidden name={directed(glyph)} size={size} color={tint} style={[mirrored, style]} />
}

const styles = StyleSheet.create({ mirrored: { transform: [{ scaleX: -1 }] } })

/** The font files of all families, to be loaded once when the application starts. */
export const iconFonts = Object.assign({}, ...Object.values(families).map(({ font }) => font)) as Record<
  string,
  number
>
