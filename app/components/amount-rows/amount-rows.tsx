import { StyleSheet, View } from "react-native"
import type { TxKey } from "../../i18n"
import { color, typography } from "../../theme"
import { currencyFormat } from "../../utils/money"
import { Text } from "../text"

const amounts = ["subtotal", "discount_amount", "taxable_subtotal", "tax_amount", "total"] as const
type Prefix = "" | "pre_" | "return_"

type AmountRowsProps<Of extends Prefix> = {
  document: Partial<Readonly<Record<`${Of}${(typeof amounts)[number]}`, number>>>
  /** Which amounts to show: of sold goods ("pre_"), of returned ones ("return_"), or of both (""). */
  prefix: Of
  labels: readonly [TxKey, TxKey, TxKey, TxKey, TxKey]
  currency?: string | null
}

/** The amounts of a sales document. The total stands out. */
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
