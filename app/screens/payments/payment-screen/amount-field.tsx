import { useFocusEffect } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useCallback, useState } from "react"
import { StyleSheet } from "react-native"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { isUnreadable, plainNumber, toPositiveNumber } from "../../../utils"
import { Field } from "./card"
import { readAmount } from "./read-amount"

/** Sets this form's amount again on each focus, since a payment screen above may have changed it. */
const useAmount = (amount: number, balance: number) => {
  const { salesPaymentStore } = useStores()
  useFocusEffect(
    useCallback(() => salesPaymentStore.paymentAmount(amount, balance), [salesPaymentStore, amount, balance]),
  )
}

/** The amount for the open invoice, at most its balance. It is taken over when the typing ends. */
export const InvoiceAmountField = observer(function InvoiceAmountField({
  balance,
  onEditing,
}: {
  balance: number
  onEditing: (isEditing: boolean) => void
}) {
  const { representativeStore } = useStores()
  const [typed, setTyped] = useState<string>()
  const [chosen, setChosen] = useState(Number.POSITIVE_INFINITY)
  const amount = Math.min(chosen, balance)
  useAmount(amount, balance)

  const change = (text: string) => {
    setTyped(text)
    onEditing(true)
  }
  const _onPayHandler = () => {
    // A text that isn't a number stays in the field, and blocks the payment until it is corrected.
    if (typed === undefined || isUnreadable(typed)) return
    setChosen(readAmount(typed))
    setTyped(undefined)
    onEditing(false)
  }

  return (
    <Field
      value={typed ?? `${amount / 1000}`}
      placeholder={`${balance / 1000}`}
      aria-label={translate("clientCashPaymentScreen.paymentAmount")}
      inputMode="decimal"
      selectTextOnFocus
      style={isUnreadable(typed) && styles.wrong}
      editable={representativeStore.repData.permissions.repCanPartiallyPayInvoice}
      onChangeText={change}
      onBlur={_onPayHandler}
    />
  )
})

/** An amount on the client's account, without an upper limit. */
export const AccountAmountField = ({ balance, isCheque }: { balance: number; isCheque: boolean }) => {
  const [typed, setTyped] = useState(isCheque ? "0" : "")
  useAmount(readAmount(typed), balance)
  const _onPayAllHandler = (text: string) => setTyped(isCheque ? toPositiveNumber(plainNumber(text)) : text)

  return (
    <Field
      value={typed}
      placeholder={translate("clientCashPaymentScreen.enterAmount")}
      inputMode="decimal"
      selectTextOnFocus
      style={isUnreadable(typed) && styles.wrong}
      onChangeText={_onPayAllHandler}
    />
  )
}

const styles = StyleSheet.create({ wrong: { color: color.danger } })
