import { memo } from "react"
import { StyleSheet, View } from "react-native"
import { RadioButton } from "../../../../components/radio-button"
import { Text } from "../../../../components/text"
import type { MeasureUnit } from "../../../../sales/line"
import { color } from "../../../../theme"
import { capitalize } from "../../../../utils"

type MeasureUnitListProps = {
  measureUnits: readonly MeasureUnit[]
  /** The families of units in which the product is sold. Without any, all units are offered. */
  measureunit_family: readonly (string | null)[]
  selectedMeasureUnit: string | undefined
  updateSelectedMeasureUnit: (unit: MeasureUnit) => void
  color: string
}

export const MeasureUnitList = memo(function MeasureUnitList({
  measureUnits,
  measureunit_family,
  selectedMeasureUnit,
  updateSelectedMeasureUnit,
  color: tint,
}: MeasureUnitListProps) {
  return measureUnits
    .filter(({ _id }) => !measureunit_family.length || measureunit_family.includes(_id ?? ""))
    .sort((one, other) => one.factor - other.factor)
    .map((unit) => (
      <View key={unit._id} style={styles.row}>
        <Text numberOfLines={2} style={styles.name}>
          {capitalize(unit.name)}
        </Text>
        <Text style={styles.factor}>{`X${unit.factor}`}</Text>
        <RadioButton
          selected={unit._id === selectedMeasureUnit}
          color={tint}
          label={unit.name ?? ""}
          onPressIn={() => updateSelectedMeasureUnit(unit)}
          style={styles.mark}
        />
      </View>
    ))
})

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    minHeight: 48,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  name: { flex: 1, fontSize: 15, lineHeight: 21 },
  factor: { fontSize: 14, color: color.palette.grey_600 },
  mark: { width: 52, height: 48 },
})
