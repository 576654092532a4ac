import { useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { useScreenClient, useScreenInvoice } from "../../../components/screen-client"
import { useStores } from "../../../models"
import { cleanName, ReceiptScreen } from "../receipt-screen"
import { PrintClientBalance } from "../receipts/print-client-balance"
import { PrintInventory } from "../receipts/print-inventory"
import { type PrintedInvoice, PrintInvoice } from "../receipts/print-invoice"
import { PrintPayment } from "../receipts/print-payment"

type Parameters = {
  /** Without a type, the client's balance is shown. */
  type?: "invoice" | "payment" | "clientBalance" | "inventory"
  /** For an invoice that isn't submitted yet, which is passed in `invoice`. */
  isPreview?: boolean
  invoice?: PrintedInvoice
}

/** A receipt: an invoice, a payment, the client's balance, or the stock of the van. */
export const PrintScreen = observer(function PrintScreen() {
  const { type, isPreview = false, invoice }: Parameters = useRoute().params ?? {}
  const { mapStore, representativeStore, salesPaymentStore, salesStore, settingsStore } = useStores()
  useScreenClient()
  const issued = useScreenInvoice()
  const [paymentById] = useState(salesPaymentStore.paymentById)
  const { salesSetting } = settingsStore
  const { selectedClient } = mapStore
  const repName = representativeStore.repData.name

  // The next statement must not begin with these days.
  useEffect(
    () => () => {
      salesPaymentStore.setBalanceDateFrom("")
      salesPaymentStore.setBalanceDateTo("")
    },
    [salesPaymentStore],
  )

  const company = {
    logo: salesSetting.logo,
    // "0" in the settings means that the company has no tax number.
    taxNumber: salesSetting.tax_number === "0" ? null : salesSetting.tax_number,
    nameOnInvoice: salesSetting.name_on_invoice,
    invoiceFooter: salesSetting.invoice_footer,
  }
  const printed = isPreview ? invoice : issued
  const layouts = {
    invoice: () =>
      printed && (
        <PrintInvoice
          {...company}
          invoice={printed}
          isPreview={isPreview}
          hideLineItemTax={salesSetting.hide_line_item_tax}
          lineTotalKey={salesSetting.line_total_key}
          showTotalInWords={salesSetting.show_total_in_words}
          customInvoice={salesStore.customInvoice}
          MeasureUnit={salesPaymentStore.salesMeasureUnit}
          clientCode={selectedClient?.client_code}
          clientTaxNumber={selectedClient?.tax_number}
          formattedAddress={selectedClient?.formatted_address}
        />
      ),
    payment: () => paymentById && <PrintPayment {...company} payment={paymentById} />,
    inventory: () => (
      <PrintInventory
        inventoryList={salesStore.productInventories}
        stockOf={salesStore.stockOf}
        repName={repName}
      />
    ),
    clientBalance: () => (
      <PrintClientBalance
        debt={salesPaymentStore.knownDebt}
        currency={salesSetting.currency}
        lastTransactions={salesPaymentStore.lastTransactions}
        balanceDateFrom={salesPaymentStore.balanceDateFrom}
        balanceDateTo={salesPaymentStore.balanceDateTo}
        repName={repName}
        clientName={selectedClient?.name}
      />
    ),
  }
  const numbered = { invoice: issued, payment: paymentById }
  const document = !isPreview && (type === "invoice" || type === "payment") ? numbered[type] : undefined
  const nameParts = [document?.serial_number?.formatted, salesSetting.name_on_invoice]
  const fileName = cleanName(nameParts.filter(Boolean).join("_")) || (type ?? "clientBalance")

  return (
    <ReceiptScreen isDraft={isPreview} fileName={fileName}>
      {(layouts[type ?? "clientBalance"] ?? layouts.clientBalance)()}
    </ReceiptScreen>
  )
})
