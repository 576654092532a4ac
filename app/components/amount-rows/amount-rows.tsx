import { StyleSheet, View } from "react-native"
import type { TxKey } from "../../i18n"
import { color, typography } from "../../theme"
import { currencyFormat } from "../../utils/money"
import { Text } from "../text"

/** What the lines cost, what is taken off, what is left to tax, the tax, and what is to be paid. */
const amounts = ["subtotal", "discount_amount", "taxable_subtotal", "tax_amount", "total"] as const
type Prefix = "" | "pre_" | "return_"

type AmountRowsProps<Of extends Prefix> = {
  document: Partial<Readonly<Record<`${Of}${(typeof amounts)[number]}`, number>>>
  /** Of what is sold ("pre_"), of what comes back ("return_"), or of both. */
  prefix: Of
  /** What the five rows are called. */
  labels: readonly [TxKey, TxKey, TxKey, TxKey, TxKey]
  currency?: string | null
}

/** The amounts of a sales document, the last one the loudest. */
export const AmountRows = <Of extends Prefix>({ document, prefix, labels, currency }: AmountRowsProps<Of>) =>
  amounts.map((name, index) => {
    const isTotal = name === "total"
    return (
      <View key={name} style={styles.row}>
        <Text tx={labels[index]} style={[styles.label, isTotal && styles.total]} />
        <Text style={isTotal ? styles.total : styles.amount}>
          {currencyFormat(document[`${prefix}${name}`], currency)}
        </Text>
      </View>
    )
  })

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 32 },
  label: { flex: 1, fontSize: 15, color: color.palette.MainDarkerGray },
  amount: { fontSize: 15 },
  total: { fontFamily: typography.bold, fontSize: 17, color: color.text },
})
