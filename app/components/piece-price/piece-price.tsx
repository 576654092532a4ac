import { StyleSheet, View } from "react-native"
import { translate } from "../../i18n"
import { currencyFormat, inReadingDirection, leftToRight } from "../../utils"
import { quantityText } from "../quantity-stepper"
import { Text } from "../text"

type PiecePriceProps = {
  line: { readonly base_unit_qty?: number; readonly discounted_price?: number }
  currency?: string | null
  /** The line's total, if it is more than price times quantity: tax may be added. */
  total?: number
}

/**
 * The quantity, the price and the total of a document's line. Those of a return may be stored as negative
 * numbers.
 */
export const PiecePrice = ({ line, currency, total }: PiecePriceProps) => {
  const pieces = Math.abs(line.base_unit_qty ?? 0)
  const price = line.discounted_price ?? 0
  const sum = leftToRight(`${quantityText(pieces)} x ${currencyFormat(price, currency).trim()}`)
  return (
    <View style={styles.line}>
      <Text style={styles.price}>
        {inReadingDirection(`${sum} ${translate("ClientInvoiceDetailsScreen.each")}`)}
      </Text>
      <Text>{currencyFormat(Math.abs(total ?? price * pieces), currency)}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: "row", alignItems: "center", gap: 8 },
  price: { flex: 1 },
})
