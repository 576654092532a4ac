import { StyleSheet, View } from "react-native"
import { quantityText } from "../../../components/quantity-stepper"
import { Block, Cell, Line, Row, rowNumber, Title } from "../../../components/receipt"
import { Text } from "../../../components/text"
import { type TxKey, translate } from "../../../i18n"
import type { RootStore } from "../../../models"
import { color, typography } from "../../../theme"
import { convertPrice, isolated, renderName } from "../../../utils"

type Payments = RootStore["salesPaymentStore"]
type IssuedLine = Payments["invoiceArrayById"][number]["items"][number]

/** A line of an invoice, or of a basket that isn't submitted yet. */
export type PrintedLine = Pick<
  IssuedLine,
  "qty" | "base_unit_qty" | "price" | "discounted_price" | "tax_total"
> & {
  measureunit?: { name?: string | null; parent?: string | null } | null
  variant: Partial<IssuedLine["variant"]>
  tax?: { rate?: number | null } | null
}

type LinesProps = {
  lines: readonly PrintedLine[]
  units: Payments["salesMeasureUnit"]
  /** The field that holds a line's total. */
  totalKey: string
  hasTax: boolean
}

/** The sold lines. */
export const invoiceItems = ({ lines, hasTax, ...rest }: LinesProps) =>
  lines.length > 0 && [
    <LinesHead key="items" tx="ClientInvoiceDetailsScreen.invoiceItems" hasTax={hasTax} />,
    ...lines.map((line, index) => (
      <InvoiceItem key={`item ${index}`} {...rest} line={line} number={index + 1} hasTax={hasTax} />
    )),
  ]

/** The returned lines. */
export const returnItems = ({ lines, ...rest }: Omit<LinesProps, "hasTax">) =>
  lines.length > 0 && [
    <LinesHead key="returns" tx="ClientInvoiceDetailsScreen.returnItems" hasTax />,
    ...lines.map((line, index) => (
      <ReturnItem key={`return ${index}`} {...rest} line={line} number={index + 1} />
    )),
  ]

const LinesHead = ({ tx, hasTax }: { tx: TxKey; hasTax: boolean }) => (
  <View>
    <Block style={styles.heading}>
      <Title tx={tx} size={21} />
    </Block>
    <Row>
      <Head tx="ClientInvoiceDetailsScreen.qty" />
      <Head tx="ClientInvoiceDetailsScreen.basePrice" />
      {hasTax && <Head tx="ClientInvoiceDetailsScreen.taxAmount" />}
      <Head tx="ClientInvoiceDetailsScreen.totalPrice" />
    </Row>
  </View>
)
const Head = ({ tx }: { tx: TxKey }) => <Cell size={16} style={styles.head} text={translate(tx)} />

type ItemProps = Pick<LinesProps, "units" | "totalKey"> & {
  line: PrintedLine
  /** Counted from 1. */
  number: number
}

/** The product or variant is either a whole record, or an id with the names beside it. */
const nameOf = (whole: unknown, name?: string, localName?: string) => {
  const named: { name?: string; local_name?: string } =
    whole && typeof whole === "object" ? whole : { name, local_name: localName }
  return renderName(named.name ?? "", named.local_name)
}

/** Returned lines show the stored name, not the local one, in every language. */
const storedName = (whole: unknown, name?: string): string => name ?? Object(whole).name ?? ""

/** The quantity in the unit to which the price refers. */
const quantityOf = ({ qty, base_unit_qty, measureunit }: PrintedLine, units: ItemProps["units"]) =>
  measureunit?.parent
    ? ` ${quantityText(Math.abs(base_unit_qty))} ${units.find(({ _id }) => _id === measureunit.parent)?.name ?? ""}`
    : `${Math.abs(qty)} ${measureunit?.name ?? ""}`

const InvoiceItem = ({ line, number, units, totalKey, hasTax }: ItemProps & { hasTax: boolean }) => {
  const { qty, measureunit, variant, tax, tax_total } = line
  const product = nameOf(variant.product_id, variant.product_name, variant.product_local_name)
  const name = nameOf(variant.variant_id, variant.variant_name, variant.variant_local_name)
  const packs = measureunit?.parent ? `( ${isolated(`${qty} ${measureunit.name}`)} )` : ""
  return (
    <View>
      <Block>
        <Line size={19} text={`${rowNumber(number)}${isolated(product)} - ${isolated(name)}${packs}`} />
      </Block>
      <Row>
        <Cell size={16} text={quantityOf(line, units)} />
        <Cell text={convertPrice(line.discounted_price)} />
        {hasTax && (
          <Cell width={taxWidth} style={styles.tax} text={`${convertPrice(tax_total)} `}>
            {!!tax?.rate && <Text style={styles.rate}>{` (${Number((tax.rate * 100).toFixed(2))})%`}</Text>}
          </Cell>
        )}
        <Cell text={convertPrice(Reflect.get(line, totalKey))} />
      </Row>
    </View>
  )
}

/** A returned line. Its amounts are shown without a sign, although some are stored as negative numbers. */
const ReturnItem = ({ line, number, units, totalKey }: ItemProps) => {
  const { qty, measureunit, variant, price, tax_total } = line
  const packs = measureunit?.parent ? ` ( ${isolated(`${Math.abs(qty)} ${measureunit.name}`)} )` : ""
  const product = storedName(variant.product_id, variant.product_name)
  const name = storedName(variant.variant_id, variant.variant_name)
  return (
    <View>
      <Block>
        <Line size={19} text={`${rowNumber(number)}${isolated(`${product}- ${name}`)}${packs}`} />
      </Block>
      <Row>
        <Cell size={14} text={quantityOf(line, units)} />
        <Cell text={convertPrice(price)} />
        <Cell text={convertPrice(tax_total)} />
        <Cell text={convertPrice(Math.abs(Reflect.get(line, totalKey)))} />
      </Row>
    </View>
  )
}

const [headWidth, taxWidth] = [75, 200]

const styles = StyleSheet.create({
  heading: { marginTop: 16, borderBottomWidth: 1, borderColor: color.dark },
  head: { width: headWidth },
  // The wider column must not move the other amounts away from their headings.
  tax: { marginHorizontal: (headWidth - taxWidth) / 2 },
  // With such thin letters, a lighter grey would be invisible on the paper.
  rate: { fontFamily: typography.thin, fontSize: 12, color: "#444444" },
})
