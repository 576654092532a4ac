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

/** Of an invoice, or of a basket that has yet to become one. */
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

/** What was sold. */
export const invoiceItems = ({ lines, hasTax, ...rest }: LinesProps) =>
  lines.length > 0 && [
    <LinesHead key="items" tx="ClientInvoiceDetailsScreen.invoiceItems" hasTax={hasTax} />,
    ...lines.map((line, index) => (
      <InvoiceItem key={`item ${index}`} {...rest} line={line} number={index + 1} hasTax={hasTax} />
    )),
  ]

/** What came back. */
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

/** A product or variant may come whole, or as its id with the names beside it. */
const nameOf = (whole: unknown, name?: string, localName?: string) => {
  const named: { name?: string; local_name?: string } =
    whole && typeof whole === "object" ? whole : { name, local_name: localName }
  return renderName(named.name ?? "", named.local_name)
}

/** What came back is told by its stored names in every language. */
const storedName = (whole: unknown, name?: string): string => name ?? Object(whole).name ?? ""

/** Goods are counted in the unit in which the price is told. */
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

/** Goods that came back: told without a sign, whoever keeps them with one. */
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
  // Its room for the rate mustn't push the other amounts away from their heads.
  tax: { marginHorizontal: (headWidth - taxWidth) / 2 },
  // Letters as thin as these would vanish from the paper in a lighter grey.
  rate: { fontFamily: typography.thin, fontSize: 12, color: "#444444" },
})
