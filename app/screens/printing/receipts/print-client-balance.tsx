import { memo } from "react"
import { StyleSheet, View } from "react-native"
import { Block, Line, PrintTime, Receipt, Separator, Title } from "../../../components/receipt"
import { Text } from "../../../components/text"
import { type TxKey, translate } from "../../../i18n"
import type { RootStore } from "../../../models"
import { color, typography } from "../../../theme"
import { getFormattedDate, isolated, knownAmount } from "../../../utils"

type Payments = RootStore["salesPaymentStore"]
type Transaction = Payments["lastTransactions"][number]

type PrintClientBalanceProps = {
  /** What the client owes. */
  debt: Payments["knownDebt"]
  currency?: string | null
  lastTransactions: Payments["lastTransactions"]
  /** The period, as milliseconds in text. */
  balanceDateFrom: string
  balanceDateTo: string
  repName?: string | null
  clientName?: string | null
}

/** A statement of the client's account: the present debt, and the transactions that led to it. */
export const PrintClientBalance = memo(function PrintClientBalance({
  debt,
  currency,
  lastTransactions,
  balanceDateFrom,
  balanceDateTo,
  repName,
  clientName,
}: PrintClientBalanceProps) {
  return (
    <Receipt>
      <Title tx="printScreen.clientBalance" size={26} />
      <Title size={22} text={knownAmount(debt, currency)} />
      <Separator size={20} />
      <Block>
        <Line tx="printScreen.dateFrom" text={getFormattedDate(balanceDateFrom, "YYYY-MM-DD")} />
        <Line tx="printScreen.dateto" text={getFormattedDate(balanceDateTo, "YYYY-MM-DD")} />
        <Line tx="printScreen.Client" text={clientName} />
        <Line tx="printScreen.issuedBy" text={repName} />
      </Block>
      <Title tx="printScreen.lastTransactions" size={21} style={styles.semiBold} />
      <Separator size={20} />
      {lastTransactions.map((transaction, index) => (
        <TransactionItem key={index} transaction={transaction} />
      ))}
      <Block style={styles.end}>
        <PrintTime />
      </Block>
    </Receipt>
  )
})

const longestBesideLabel = 24

const TransactionItem = ({ transaction }: { transaction: Transaction }) => {
  const { time, date, amount, balance } = transaction
  const description = transaction.description ?? ""
  return (
    <Block style={styles.transaction}>
      <View style={styles.start}>
        <Value tx="printScreen.date" text={getFormattedDate(time ?? date, "YYYY/MM/DD")} />
        <Value
          tx="printScreen.description"
          text={description.length > longestBesideLabel ? `\n${description}` : description}
        />
      </View>
      <View>
        {/* Shown as received: the back office doesn't send these amounts in thousandths. */}
        <Value tx="printScreen.amount" text={amount} />
        <Value tx="common.balance" text={balance} />
      </View>
    </Block>
  )
}

const Value = ({ tx, text }: { tx: TxKey; text: string | number }) => (
  <Text style={styles.label}>
    {`${translate(tx)}: `}
    <Text style={styles.value}>{isolated(text)}</Text>
  </Text>
)

const styles = StyleSheet.create({
  semiBold: { fontFamily: typography.thin },
  transaction: {
    flexDirection: "row",
    justifyContent: "space-between",
    gap: 10,
    marginBottom: 10,
    padding: 10,
    borderWidth: 1,
    borderColor: color.dark,
  },
  start: { flex: 1 },
  label: { fontFamily: typography.thin, fontSize: 20, lineHeight: 32, color: color.dark },
  value: { fontFamily: typography.thin, fontSize: 18 },
  end: { paddingBottom: 60 },
})
