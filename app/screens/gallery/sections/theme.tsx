/*
 * Shows the theme's fonts and colours straight from its tables, so that a new entry appears by
 * itself. The colour sections all end in the same grid of named swatches.
 */
import { View } from "react-native"
import { Text } from "../../../components/text"
import { color, palette, tailwindPalette, typography } from "../../../theme"
import { both, type Section } from "../section"

/**
 * Three swatches fit in a row: 3 × 31% is 93%, and the remaining 7% must hold two gaps of 8, which
 * takes a width of about 229 or more.
 */
const Swatch = ({ name, value }: { name: string; value: string }) => (
  <View style={{ width: "31%" }}>
    <View
      style={{ height: 40, borderRadius: 6, borderWidth: 1, borderColor: color.line, backgroundColor: value }}
    />
    <Text preset="secondary" numberOfLines={1}>
      {name}
    </Text>
  </View>
)

/**
 * Entries that aren't strings are skipped, since a colour table can hold nested groups. That is
 * why the "Colours" section spreads color.activity beside the rest.
 */
const Swatches = ({ colors }: { colors: Record<string, unknown> }) => (
  <View style={{ flexDirection: "row", flexWrap: "wrap", gap: 8 }}>
    {Object.entries(colors).map(([name, value]) =>
      typeof value === "string" ? <Swatch key={name} name={name} value={value} /> : null,
    )}
  </View>
)

const sample = both("Visit 24 clients, EGP 1,250.500", "زيارة 24 عميلًا، 1,250.500 ج.م")

export const themeSections: Section[] = [
  {
    title: "Type",
    Demo: () => (
      <>
        {Object.entries(typography).map(([name, fontFamily]) => (
          <View key={name}>
            <Text preset="fieldLabel">{name}</Text>
            <Text style={{ fontFamily, fontSize: 20 }}>{sample}</Text>
          </View>
        ))}
      </>
    ),
  },
  { title: "Colours", Demo: () => <Swatches colors={{ ...color, ...color.activity }} /> },
  { title: "Palette", Demo: () => <Swatches colors={palette} /> },
  {
    title: "Colour scale",
    // A family is either one colour or a table of shades. A single colour is wrapped into a table
    // with one entry, so that the same grid can show it.
    Demo: () => (
      <>
        {Object.entries(tailwindPalette).map(([name, family]) => (
          <View key={name}>
            <Text preset="fieldLabel">{name}</Text>
            <Swatches colors={typeof family === "string" ? { [name]: family } : family} />
          </View>
        ))}
      </>
    ),
  },
]
