import { useState } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { useLasting, useLoading } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { color, palette } from "../../../theme"
import { currencyFormat } from "../../../utils"
import { tints } from "./counters"

type Payments = RootStore["salesPaymentStore"]
type Invoice = Payments["fullInvoiceArray"][number]
type Payment = NonNullable<Payments["paymentList"]>[number]

const labelOf = (value: string) => translate(`clientBalanceScreen.${value}`, { defaultValue: value })

const statusTints: Readonly<Record<string, string>> = { paid: color.dark, unpaid: palette.red }

/** A tap fetches the whole invoice, then opens it. */
export const InvoiceRow = ({ invoice }: { invoice: Invoice }) => {
  const navigation = useNavigation()
  const { salesPaymentStore } = useStores()
  const { isLoading, load } = useLoading()
  /** The id of the tapped invoice, since a long list reuses the row for other invoices. */
  const [opened, setOpened] = useState<string>()
  const open = () => {
    setOpened(invoice._id)
    return load(async () => {
      if (await salesPaymentStore.getInvoiceCardById(invoice._id))
        navigation.navigate("clientInvoiceDetailsScreen")
    })
  }
  return (
    <MoneyRow
      tint={tints.invoices}
      name={invoice.client_name}
      kind={labelOf("Invoice")}
      label={labelOf(invoice.status)}
      labelTint={statusTints[invoice.status] ?? palette.internationalOrange}
      amount={currencyFormat(invoice.total, invoice.currency)}
      number={invoice.serial_number?.formatted}
      day={invoice.due_date}
      isOpening={useLasting(isLoading && opened === invoice._id)}
      onPress={open}
    />
  )
}

/** A tap opens the receipt. */
export const PaymentRow = ({ payment }: { payment: Payment }) => {
  const navigation = useNavigation()
  const { salesPaymentStore } = useStores()
  const open = async () => {
    await salesPaymentStore.getPaymentById(payment)
    navigation.navigate("printScreen", { type: "payment" })
  }
  return (
    <MoneyRow
      tint={tints.payments}
      name={payment.client_name}
      kind={payment.reference || labelOf("Payment")}
      label={labelOf(payment.payment_type)}
      labelTint={payment.payment_type === "cash" ? color.dark : palette.internationalOrange}
      amount={currencyFormat(payment.amount, payment.currency)}
      number={payment.serial_number?.formatted}
      day={payment.paytime}
      onPress={open}
    />
  )
}

type MoneyRowProps = {
  tint: string
  name: string
  kind: string | null
  label: string | null
  labelTint: string
  amount: string
  number?: string
  day: string
  isOpening?: boolean
  onPress: () => Promise<unknown>
}

const MoneyRow = ({
  tint,
  name,
  kind,
  label,
  labelTint,
  amount,
  number,
  day,
  isOpening,
  onPress,
}: MoneyRowProps) => (
  <Pressable
    role="link"
    aria-busy={isOpening}
    onPress={() => onPress()}
    style={({ pressed }) => [styles.row, { borderStartColor: tint }, pressed && styles.pressed]}
  >
    <View style={styles.start}>
      <Text numberOfLines={3} style={styles.strong}>
        {name}
      </Text>
      <Text style={styles.text}>{kind}</Text>
      <Text style={[styles.text, { color: labelTint }]}>{label}</Text>
    </View>
    <View style={styles.end}>
      <Text style={styles.strong}>{amount}</Text>
      <Text style={styles.text}>{number}</Text>
      <Text style={styles.text}>{day}</Text>
    </View>
    {isOpening && <ActivityIndicator color={tint} style={StyleSheet.absoluteFill} />}
  </Pressable>
)

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    gap: 12,
    marginHorizontal: 16,
    marginBottom: 8,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderStartWidth: 5,
    borderRadius: 4,
    backgroundColor: color.greyBackground,
  },
  pressed: { opacity: 0.6 },
  start: { flex: 1 },
  end: { alignItems: "flex-end" },
  strong: { fontSize: 15, fontWeight: "bold" },
  text: { fontSize: 13, lineHeight: 20 },
})
