import AntDesign from "@expo/vector-icons/AntDesign"
import EvilIcons from "@expo/vector-icons/EvilIcons"
import Feather from "@expo/vector-icons/Feather"
import FontAwesome from "@expo/vector-icons/FontAwesome"
import FontAwesome5 from "@expo/vector-icons/FontAwesome5"
import Ionicons from "@expo/vector-icons/Ionicons"
import MaterialCommunityIcons from "@expo/vector-icons/MaterialCommunityIcons"
import MaterialIcons from "@expo/vector-icons/MaterialIcons"
import type { ComponentType } from "react"
import type { StyleProp, TextStyle } from "react-native"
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

/** "forward" and "back" are meant as people read. Glyphs that say "left" or "right" stay as they are. */
const directed = (name: string) =>
  isRTL() ? name.replace(/-(forward|back)$/, (_, way) => (way === "back" ? "-forward" : "-back")) : name

const meanings: Readonly<Record<string, TxKey>> = {
  menu: "componentsTranslations.showMenu",
  close: "common.close",
  "dots-horizontal": "common.moreOptions",
  printer: "bluetooth.print",
  sync: "invoiceReturnScreen.sync",
}

/** What a control with nothing but a glyph is called when its owner gives it no name. */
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

/** A glyph of an icon font. It says nothing to a screen reader: the control that holds it has the name. */
export const Icon = ({ name, type = "Ionicons", size = 24, color: tint = color.dark, style }: IconProps) => {
  // The families differ only in their glyph names, which reach us as data.
  const Glyph = families[type] as ComponentType<IconProps & { "aria-hidden": boolean }>
  return <Glyph aria-hidden name={directed(currentName(name))} size={size} color={tint} style={style} />
}

/** The font files of all families, to be loaded once when the application starts. */
export const iconFonts = Object.assign({}, ...Object.values(families).map(({ font }) => font)) as Record<
  string,
  number
>
