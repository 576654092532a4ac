/*
 * Shows the input controls of the app with sample data. The demo components keep what is typed or
 * chosen in local state and pass it back to the controls, so nothing here reaches a store or a
 * server. The table at the end pairs each demo with its title, and the gallery's index spreads
 * that table into its own list.
 */
import { useState } from "react"
import { View } from "react-native"
import { AmountRows } from "../../../components/amount-rows"
import { Button } from "../../../components/button"
import { DateTimePicker } from "../../../components/date-time-picker"
import { DelayedInput } from "../../../components/delayed-input"
import { QuantityStepper, quantityText } from "../../../components/quantity-stepper"
import { RadioButton } from "../../../components/radio-button"
import { Text } from "../../../components/text"
import { TextInputSearch } from "../../../components/text-input-search"
import { translate } from "../../../i18n"
import { color, palette } from "../../../theme"
import { readNumber } from "../../../utils/money"
import { TextInput } from "../../account/text-input"
import { both, type Section } from "../section"

/**
 * Both fields share one state object. Each handler spreads the present values before it replaces
 * its own key; without the spread, typing a username would drop the password from the state.
 */
const FieldsDemo = () => {
  const [values, setValues] = useState({ user: "", password: "secret" })
  return (
    <>
      <TextInput
        label={both("Username", "اسم المستخدم")}
        iconName="user-alt"
        iconType="FontAwesome5"
        value={values.user}
        onChangeText={(user) => setValues({ ...values, user })}
      />
      <TextInput
        label={both("Password", "كلمة المرور")}
        iconName="key"
        iconType="FontAwesome5"
        secureTextEntry
        border="#c0392b"
        value={values.password}
        onChangeText={(password) => setValues({ ...values, password })}
      />
    </>
  )
}

/**
 * The two fields differ in who holds the text: the first gets its value back from state, while the
 * second gets no value and only reports.
 */
const SearchDemo = () => {
  const [value, setValue] = useState("")
  // Reports are appended rather than replaced, and shown as JSON, so the number of calls, repeated
  // texts and empty strings stay visible: two reports could read ["mi","milk"].
  const [reported, setReported] = useState<string[]>([])
  return (
    <>
      <View style={{ flexDirection: "row" }}>
        <TextInputSearch placeholder={translate("common.search")} value={value} onChangeText={setValue} />
      </View>
      <DelayedInput
        placeholder={both("Search after a pause", "بحث بعد توقف")}
        minLength={1}
        delayTimeout={500}
        onChangeText={(text) => setReported([...reported, text])}
      />
      <Text testID="reported">{JSON.stringify(reported)}</Text>
    </>
  )
}

/**
 * The choice is kept as an index from 0, while the labels count from 1, so at the start the button
 * labelled "1" is selected. The tints serve as keys and must differ from each other.
 */
const RadioDemo = () => {
  const [selected, setSelected] = useState(0)
  return (
    <View style={{ flexDirection: "row" }}>
      {[color.primary, palette.shamrock, palette.eminence].map((tint, index) => (
        <RadioButton
          key={tint}
          color={tint}
          selected={selected === index}
          onPressIn={() => setSelected(index)}
          label={`${index + 1}`}
        />
      ))}
    </View>
  )
}

const DatesDemo = () => {
  // Undefined until a date is confirmed. The first and the last picker read and write this same
  // date, so a choice made in one shows in the other.
  const [date, setDate] = useState<Date>()
  // Opens the last picker, which has no field of its own to press: the button sets this to true,
  // and the picker's hidePicker call sets it back.
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <DateTimePicker date={date} onConfirm={setDate} closeAfterConfirm minimumDate={new Date()} />
      <DateTimePicker disabled showCalendarText={both("Disabled", "معطّل")} onConfirm={setDate} />
      <Button text="Dark dialog, without a field" onPress={() => setIsOpen(true)} />
      <DateTimePicker
        usePickerOnly
        isDarkModeEnabled
        showDatePicker={isOpen}
        hidePicker={() => setIsOpen(false)}
        date={date}
        onConfirm={setDate}
        closeAfterConfirm
      />
    </>
  )
}

const QuantityDemo = () => {
  const [quantity, setQuantity] = useState(2)
  // Both steppers get these same props and so change one quantity. Only canAdd differs: the first
  // can go on past 5, and the second then shows that higher number with adding turned off.
  const control = {
    value: quantityText(quantity),
    // Text that gives no number counts as 0. A typed number isn't held to the limits of the steps,
    // so 12 is taken as it is.
    onChangeText: (text: string) => setQuantity(readNumber(text) || 0),
    // The change carries its sign: from 2, a step of -1 gives 1, and canTakeAway then turns false.
    onStep: (change: number) => setQuantity(quantity + change),
    canTakeAway: quantity > 1,
  }
  return (
    <>
      <QuantityStepper {...control} canAdd color={color.salesOrder} />
      <QuantityStepper {...control} canAdd={quantity < 5} isNarrow color={color.salesInvoice} />
      <AmountRows
        prefix=""
        document={{ subtotal: quantity * 1000, taxable_subtotal: quantity * 1000, total: quantity * 1000 }}
        labels={netLabels}
        currency="JOD"
      />
    </>
  )
}
/**
 * Stands below the component that uses it, which works because the component reads it only when it
 * renders, after the module has loaded. The const assertion keeps the exact keys and their order
 * in the type.
 */
const netLabels = [
  "invoiceReturnScreen.netSubtotal",
  "invoiceReturnScreen.netDiscount",
  "invoiceReturnScreen.netTotal",
  "invoiceReturnScreen.netSalesTax",
  "invoiceReturnScreen.netGrandTotal",
] as const

export const inputSections: Section[] = [
  { title: "Fields", Demo: FieldsDemo },
  { title: "Search fields", Demo: SearchDemo },
  { title: "Radio button", Demo: RadioDemo },
  { title: "Dates", Demo: DatesDemo },
  { title: "Quantity and amounts", Demo: QuantityDemo },
]
