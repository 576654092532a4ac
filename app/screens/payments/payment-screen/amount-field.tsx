import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { StyleSheet } from "react-native"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { isUnreadable, plainNumber, toPositiveNumber } from "../../../utils"
import { Field } from "./card"
import { readAmount } from "./read-amount"

/** Of the open invoice, at most all that is left to pay. It counts once the person has done typing. */
export const InvoiceAmountField = observer(function InvoiceAmountField({
  balance,
  onEditing,
}: {
  balance: number
  onEditing: (isEditing: boolean) => void
}) {
  const { representativeStore, salesPaymentStore } = useStores()
  const [typed, setTyped] = useState<string>()

  useEffect(() => salesPaymentStore.paymentAmount(balance, balance), [salesPaymentStore, balance])

  const change = (text: string) => {
    setTyped(text)
    onEditing(true)
  }
  const _onPayHandler = () => {
    // What is no number stays in the field, and nothing can be paid before it is one.
    if (typed === undefined || isUnreadable(typed)) return
    salesPaymentStore.paymentAmount(Math.min(readAmount(typed), balance), balance)
    setTyped(undefined)
    onEditing(false)
  }

  return (
    <Field
      value={typed ?? `${salesPaymentStore.invoicePayedAmount / 1000}`}
      placeholder={`${balance / 1000}`}
      aria-label={translate("clientCashPaymentScreen.paymentAmount")}
      inputMode="decimal"
      style={isUnreadable(typed) && styles.wrong}
      editable={representativeStore.repData.permissions.repCanPartiallyPayInvoice}
      onChangeText={change}
      onBlur={_onPayHandler}
    />
  )
})

/** On the client's account, as much as he likes. */
export const AccountAmountField = ({ balance, isCheque }: { balance: number; isCheque: boolean }) => {
  const { salesPaymentStore } = useStores()
  const [typed, setTyped] = useState(isCheque ? "0" : "")

  // The balance may still be on its way when the screen opens.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the text is applied at once
  useEffect(() => salesPaymentStore.paymentAmount(readAmount(typed), balance), [balance])

  const _onPayAllHandler = (text: string) => {
    const kept = isCheque ? toPositiveNumber(plainNumber(text)) : text
    setTyped(kept)
    salesPaymentStore.paymentAmount(readAmount(kept), balance)
  }

  return (
    <Field
      value={typed}
      placeholder={translate("clientCashPaymentScreen.enterAmount")}
      inputMode="decimal"
      style={isUnreadable(typed) && styles.wrong}
      onChangeText={_onPayAllHandler}
    />
  )
}

const styles = StyleSheet.create({ wrong: { color: color.danger } })
