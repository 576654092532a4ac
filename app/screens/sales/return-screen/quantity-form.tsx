import { useState } from "react"
import { StyleSheet, View } from "react-native"
import { Button } from "../../../components/button"
import { Pressable } from "../../../components/pressable"
import { QuantityStepper, quantityText } from "../../../components/quantity-stepper"
import { RadioMark } from "../../../components/radio-button"
import { Text } from "../../../components/text"
import { stepped } from "../../../sales/limits"
import type { MeasureUnit } from "../../../sales/line"
import type { Returned } from "../../../sales/returned-document"
import { color, typography } from "../../../theme"
import { capitalize, isUnreadable, readNumber } from "../../../utils"

type QuantityFormProps = {
  /** The units in which the line can be returned, at least one, with the highest quantity of each. */
  units: readonly { readonly unit: MeasureUnit; readonly most: number }[]
  onSave: (returned: Returned) => void
  onCancel: () => void
}

/** Asks how much of a line is returned, and in which unit. */
export const QuantityForm = ({ units, onSave, onCancel }: QuantityFormProps) => {
  const [chosen, setChosen] = useState(units[0])
  const [quantity, setQuantity] = useState(chosen?.most ?? 0)
  const [typed, setTyped] = useState<string>()
  /** The quantity as it was typed, before the unit limited it. */
  const [asked, setAsked] = useState<number>()
  if (!chosen) return null
  const { unit, most } = chosen

  const within = (wished: number) => Math.min(wished > 0 ? wished : 1, most)
  // A typed quantity counts at once, without a blur.
  const isWrong = isUnreadable(typed)
  const wished = readNumber(typed ?? "")
  const current = typed === undefined || isWrong ? quantity : within(wished)
  // If 0 or too much was typed, the corrected quantity is shown before it can be saved.
  const isRefused = typed !== undefined && !(wished > 0 && wished <= most)
  const assign = (wished: number) => {
    setQuantity(wished)
    setTyped(undefined)
  }
  return (
    <View style={styles.form}>
      <View role="radiogroup">
        {units.map((option) => (
          <Pressable
            key={option.unit._id}
            role="radio"
            aria-checked={option === chosen}
            onPress={() => {
              setChosen(option)
              // The typed quantity applies to the new unit.
              assign(Math.min(asked ?? option.most, option.most))
            }}
            style={styles.unit}
          >
            <Text numberOfLines={2} style={styles.name}>
              {capitalize(option.unit.name)}
            </Text>
            <Text style={styles.most}>{`X${quantityText(option.most)}`}</Text>
            <RadioMark selected={option === chosen} color={color.success} />
          </Pressable>
        ))}
      </View>
      <QuantityStepper
        onStep={(change) => {
          const next = Math.min(Math.max(stepped(current, change), 1), most)
          setAsked(next)
          assign(next)
        }}
        canTakeAway={current > 1}
        canAdd={current < most}
        value={typed ?? quantityText(quantity)}
        isRefused={isRefused}
        onChangeText={(text) => {
          setTyped(text)
          setAsked(readNumber(text) > 0 ? readNumber(text) : undefined)
        }}
        onBlur={() => isWrong || assign(current)}
        color={color.success}
      />
      <View style={styles.buttons}>
        <Button kind="outlined" tx="common.cancel" onPress={onCancel} style={styles.button} />
        <Button
          tx="common.save"
          color={color.success}
          disabled={isRefused}
          onPress={() => onSave({ qty: current, measureunit: unit })}
          style={styles.button}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  form: { flex: 1, justifyContent: "space-between", gap: 12, padding: 16 },
  unit: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 48,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  name: { flex: 1, fontSize: 16, lineHeight: 22 },
  most: { fontFamily: typography.bold, fontSize: 15 },
  buttons: { flexDirection: "row", gap: 12 },
  button: { flex: 1 },
})
