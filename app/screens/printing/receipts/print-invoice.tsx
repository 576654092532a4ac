import { memo } from "react"
import { StyleSheet, View } from "react-native"
import {
  Block,
  type Company,
  Line,
  Logo,
  PrintTime,
  Receipt,
  Row,
  StreetAddress,
  Title,
} from "../../../components/receipt"
import type { TxKey } from "../../../i18n"
import type { RootStore } from "../../../models"
import { color, typography } from "../../../theme"
import { currencyFormat, isolated, leftToRight, renderName } from "../../../utils"
import { invoiceItems, type PrintedLine, returnItems } from "./invoice-lines"
import { QrCode } from "./qr-code"

type Payments = RootStore["salesPaymentStore"]
type Issued = Payments["invoiceArrayById"][number]
/** An invoice from the back office, or a basket that isn't submitted yet, without number and words. */
export type PrintedInvoice = Pick<Issued, "status" | "client_name" | "issue_date" | "currency"> &
  Pick<Issued, "subtotal" | "discount_amount" | "taxable_subtotal" | "tax_amount" | "total"> &
  Partial<Pick<Issued, "serial_number" | "external_serial_number" | "paymentsData">> &
  Partial<Pick<Issued, "qr_code_tlv" | "total_word" | "total_local_word">> & {
    creator?: { name?: string | null } | null
    items: readonly PrintedLine[]
    return_items: readonly PrintedLine[]
  }

type PrintInvoiceProps = Company & {
  invoice: PrintedInvoice
  /** Whether the invoice isn't submitted yet. */
  isPreview: boolean
  hideLineItemTax?: boolean | null
  /** The field that holds a line's total. */
  lineTotalKey?: string | null
  showTotalInWords?: boolean | null
  /** The company's own lines, which replace the standard totals. */
  customInvoice: RootStore["salesStore"]["customInvoice"]
  MeasureUnit: Payments["salesMeasureUnit"]
  // The code of the selected client.
  clientCode?: string | null
  clientTaxNumber?: string | null
  formattedAddress?: string | null
}

/** The receipt of an invoice with its returned goods, or its draft. */
export const PrintInvoice = memo(function PrintInvoice({
  invoice,
  isPreview,
  logo,
  taxNumber,
  nameOnInvoice,
  invoiceFooter,
  hideLineItemTax,
  lineTotalKey,
  showTotalInWords,
  customInvoice,
  MeasureUnit,
  clientCode,
  clientTaxNumber,
  formattedAddress,
}: PrintInvoiceProps) {
  const { items, return_items, currency, external_serial_number, paymentsData, qr_code_tlv } = invoice
  const money = (amount: number) => currencyFormat(amount, currency)
  const layout = { units: MeasureUnit, totalKey: lineTotalKey || "line_total" }

  return (
    <Receipt>
      <Logo logo={logo} />
      {!!nameOnInvoice && <Title size={21} text={nameOnInvoice} />}
      {!!taxNumber && (
        <Block>
          <Line tx="ClientInvoiceDetailsScreen.taxNumber" text={taxNumber} />
        </Block>
      )}
      <Block style={styles.type}>
        <Title size={25} tx={_getInvoiceType(invoice, isPreview)} style={styles.semiBold} />
      </Block>
      <Block>
        <Line
          tx="ClientInvoiceDetailsScreen.clientName"
          text={[invoice.client_name, clientCode && leftToRight(clientCode)].filter(Boolean).join(" - ")}
        />
        {!!clientTaxNumber && <Line tx="ClientInvoiceDetailsScreen.clientTaxNumber" text={clientTaxNumber} />}
        <Line tx="ClientInvoiceDetailsScreen.repName" text={invoice.creator?.name} />
        <Line tx="ClientInvoiceDetailsScreen.date" text={invoice.issue_date} />
        {!isPreview && (
          <Line tx="ClientInvoiceDetailsScreen.invoiceID" text={invoice.serial_number?.formatted} />
        )}
        {typeof external_serial_number === "string" && (
          <Line tx="ClientInvoiceDetailsScreen.externalSerial" text={external_serial_number} />
        )}
        {typeof paymentsData?.balance === "number" && (
          <Line
            tx="ClientInvoiceDetailsScreen.remainingBalance"
            joint=" :  "
            text={money(paymentsData.balance)}
          />
        )}
      </Block>

      {invoiceItems({ ...layout, lines: items, hasTax: !hideLineItemTax })}
      {returnItems({ ...layout, lines: return_items })}

      <Block style={styles.totals}>
        {customInvoice.length > 0
          ? customInvoice.map((entry) => (
              <Line key={entry._id} text={_getAmountValues(invoice, entry, showTotalInWords)} />
            ))
          : fixedTotals.map(([tx, field]) => (
              <Line key={field} tx={tx} joint=" " text={money(invoice[field])} />
            ))}
      </Block>
      <Row>
        {(["ClientInvoiceDetailsScreen.receiver", "ClientInvoiceDetailsScreen.rep"] as const).map((tx) => (
          <View key={tx} style={styles.signature}>
            <Line tx={tx} />
            <Line style={styles.signatureLine} text={"-".repeat(20)} />
          </View>
        ))}
      </Row>
      {!isPreview && !!qr_code_tlv && <QrCode text={qr_code_tlv} size={250} />}
      <Block style={styles.footer}>
        {!!invoiceFooter && <Title size={15} text={invoiceFooter} />}
        <StreetAddress formattedAddress={formattedAddress} />
        <PrintTime />
      </Block>
    </Receipt>
  )
})

const _getInvoiceType = ({ status }: PrintedInvoice, isPreview: boolean): TxKey => {
  if (isPreview) return "ClientInvoiceDetailsScreen.draftInvoice"
  if (status === "partially_paid") return "ClientInvoiceDetailsScreen.partially_paid"
  return status === "paid" ? "ClientInvoiceDetailsScreen.cashBill" : "ClientInvoiceDetailsScreen.CreditBill"
}

/** A line that the company has defined. Its key can be any field of the invoice. */
const _getAmountValues = (
  invoice: PrintedInvoice,
  { name, local_name, key }: RootStore["salesStore"]["customInvoice"][number],
  showTotalInWords?: boolean | null,
) => {
  const { currency, total_word, total_local_word } = invoice
  const words = key === "total" && showTotalInWords ? renderName(total_word ?? "", total_local_word) : ""
  const amount = currencyFormat(Number(Reflect.get(invoice, key)) || 0, currency)
  return `${renderName(name, local_name)}: ${isolated(amount)}${words && `: ${isolated(words)}`}`
}

const fixedTotals = [
  ["invoiceReturnScreen.netSubtotal", "subtotal"],
  ["invoiceReturnScreen.netDiscount", "discount_amount"],
  ["invoiceReturnScreen.netTotal", "taxable_subtotal"],
  ["invoiceReturnScreen.netTaxAmout", "tax_amount"],
  ["invoiceReturnScreen.netGrandTotal", "total"],
] as const

const styles = StyleSheet.create({
  semiBold: { fontFamily: typography.thin },
  type: { marginTop: 8, paddingTop: 8, borderTopWidth: 2, borderColor: color.dark },
  totals: { marginVertical: 16, borderTopWidth: 1, borderBottomWidth: 1, borderColor: color.dark },
  signature: { alignItems: "center" },
  signatureLine: { marginTop: 48 },
  footer: { paddingBottom: 60 },
})
