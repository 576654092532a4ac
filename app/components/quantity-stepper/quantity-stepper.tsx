import { useEffect } from "react"
import { StyleSheet, type TextInputProps, View } from "react-native"
import { translate } from "../../i18n"
import { color, typography } from "../../theme"
import { isUnreadable } from "../../utils/money"
import { Icon } from "../icon"
import { Pressable } from "../pressable"
import { TextInput } from "../text"

/** To the nearest thousandth, without zeros at the end. */
export const quantityText = (quantity: number) => `${Number(quantity.toFixed(3))}`

type Field = "value" | "placeholder" | "inputMode" | "maxLength" | "editable" | "onChangeText" | "onBlur"

type QuantityStepperProps = Pick<TextInputProps, Field> & {
  onStep: (change: 1 | -1) => void
  canTakeAway: boolean
  canAdd: boolean
  color: string
  /** Takes less room, as in the row of a list. */
  isNarrow?: boolean
  /** Whether the typed quantity isn't possible: less is available, or 0 isn't allowed. */
  isRefused?: boolean
  /**
   * Called while the field holds no number, or a refused one: disables the screen's button until the answered
   * function is called.
   */
  holdBack?: () => () => void
}

/** A quantity that is typed, or changed by one with plus and minus. */
export const QuantityStepper = ({
  onStep,
  canTakeAway,
  canAdd,
  color: tint,
  isNarrow,
  isRefused,
  holdBack,
  ...field
}: QuantityStepperProps) => {
  const step = { color: tint, isNarrow }
  const isWrong = isRefused || isUnreadable(field.value)
  useEffect(() => (isWrong ? holdBack?.() : undefined), [isWrong, holdBack])
  return (
    <View style={[styles.control, isNarrow && styles.narrow]}>
      <Step icon="minus" isOff={!canTakeAway} {...step} onPress={() => onStep(-1)} />
      <TextInput
        aria-label={translate("SalesTransferScreen.quantity")}
        inputMode="decimal"
        maxLength={10}
        placeholderTextColor={color.palette.grey_500}
        selectTextOnFocus
        selectionColor={tint}
        {...field}
        style={[styles.quantity, isNarrow && styles.narrowQuantity, isWrong && styles.wrong]}
      />
      <Step icon="plus" isOff={!canAdd} {...step} onPress={() => onStep(1)} />
    </View>
  )
}

type StepProps = Pick<QuantityStepperProps, "color" | "isNarrow"> & {
  icon: "minus" | "plus"
  isOff: boolean
  onPress: () => void
}

const Step = ({ icon, isOff, color: tint, isNarrow, onPress }: StepProps) => (
  <Pressable
    role="button"
    aria-label={icon === "plus" ? "+" : "−"}
    disabled={isOff}
    onPress={onPress}
    style={({ pressed }) => [styles.step, isNarrow && styles.narrowStep, pressed && styles.pressed]}
  >
    <Icon
      type="MaterialCommunityIcons"
      name={`${icon}-circle`}
      size={40}
      color={isOff ? color.disabled : tint}
    />
  </Pressable>
)

const styles = StyleSheet.create({
  control: { flexDirection: "row", alignItems: "center", justifyContent: "center", gap: 12 },
  narrow: { gap: 2 },
  step: { width: 56, height: 48, alignItems: "center", justifyContent: "center" },
  narrowStep: { width: 44 },
  pressed: { opacity: 0.6 },
  quantity: {
    width: 120,
    height: 44,
    paddingVertical: 0,
    borderRadius: 8,
    backgroundColor: color.greyBackground,
    fontFamily: typography.bold,
    fontSize: 20,
    textAlign: "center",
  },
  wrong: { color: color.danger },
  narrowQuantity: { width: 72, fontSize: 17 },
})
