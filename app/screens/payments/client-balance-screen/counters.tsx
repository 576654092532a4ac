import { StyleSheet, View } from "react-native"
import { Text } from "../../../components/text"
import type { RootStore } from "../../../models"
import { color } from "../../../theme"
import { knownAmount } from "../../../utils"

export const tints = { invoices: "#2ecc71", payments: "#3498db", returns: "#8e44ad", refunds: "#f39c12" }

const counters = [
  { tx: "clientBalanceScreen.totalInvoice", tint: tints.invoices, field: "total_invoice" },
  { tx: "clientBalanceScreen.totalPayments", tint: tints.payments, field: "total_payment" },
  { tx: "clientBalanceScreen.totalReturn", tint: tints.returns, field: "total_return" },
  // The back office has no total of refunds.
  { tx: "clientBalanceScreen.totalRefunds", tint: tints.refunds, field: undefined },
] as const

type CountersProps = { balance?: RootStore["salesPaymentStore"]["clientDebt"]; currency?: string | null }

export const Counters = ({ balance, currency }: CountersProps) => (
  <View style={styles.counters}>
    {counters.map(({ tx, tint, field }) => (
      <View key={tx} style={[styles.counter, { borderStartColor: tint }]}>
        <Text style={styles.amount} numberOfLines={1} adjustsFontSizeToFit>
          {knownAmount(field ? balance?.[field] : 0, currency)}
        </Text>
        <Text tx={tx} style={styles.caption} />
      </View>
    ))}
  </View>
)

const styles = StyleSheet.create({
  counters: { flexDirection: "row", flexWrap: "wrap", gap: 8, paddingHorizontal: 16 },
  counter: {
    flexGrow: 1,
    flexBasis: "45%",
    paddingVertical: 6,
    paddingHorizontal: 12,
    borderStartWidth: 5,
    borderRadius: 4,
    backgroundColor: color.greyBackground,
  },
  amount: { fontSize: 15, fontWeight: "bold" },
  caption: { fontSize: 11, color: color.grey_600 },
})
