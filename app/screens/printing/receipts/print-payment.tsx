/*
 * Lays out the printed receipt of one payment from top to bottom: company heading, facts of the
 * payment, details of a check, total, signature line and footer. The company's data and the
 * payment come in as props, and this code reads no store itself. Both groups of facts go through
 * `Facts`, which leaves out `false` entries, so an optional line is simply a condition within the
 * list. Heading parts and the footer appear only if they have a text.
 */
import { memo } from "react"
import { StyleSheet } from "react-native"
import { Block, type Company, Line, Logo, Receipt, Row, Separator, Title } from "../../../components/receipt"
import type { TxKey } from "../../../i18n"
import type { RootStore } from "../../../models"
import { currencyFormat } from "../../../utils"

type Payment = NonNullable<RootStore["salesPaymentStore"]["paymentById"]>

/** The receipt of a client's payment. */
export const PrintPayment = memo(function PrintPayment({
  payment,
  logo,
  taxNumber,
  nameOnInvoice,
  invoiceFooter,
}: Company & { payment: Payment }) {
  const { reference } = payment
  // A check counts only if it has a bank. This one value decides the layout: without it,
  // `reference` is printed among the general facts as the payment's reference; with it, the second
  // group appears and `reference` moves there as the check's reference. It is therefore printed
  // once at most.
  const check = payment.check?.bank && payment.check
  return (
    <Receipt>
      <Title tx="ClientPaymentDetailsScreen.paymentReceipt" size={27} />
      <Logo logo={logo} />
      {!!nameOnInvoice && <Title size={22} text={nameOnInvoice} />}
      {!!taxNumber && (
        <Block>
          <Line tx="ClientInvoiceDetailsScreen.taxNumber" text={taxNumber} />
        </Block>
      )}
      <Separator size={21} />
      <Facts
        facts={[
          ["ClientPaymentDetailsScreen.paymentFor", payment.client_name],
          ["ClientPaymentDetailsScreen.receiverBy", payment.creator?.name],
          ["ClientPaymentDetailsScreen.date", payment.paytime],
          ["ClientPaymentDetailsScreen.paymentType", payment.payment_type],
          ["ClientPaymentDetailsScreen.paymentNumber", payment.serial_number?.formatted],
          !check && !!reference && ["ClientPaymentDetailsScreen.paymentReference", reference],
        ]}
      />
      <Separator size={21} />
      {check && (
        <Facts
          facts={[
            ["ClientPaymentDetailsScreen.bankName", check.bank.name],
            ["ClientPaymentDetailsScreen.branchName", check.bank_branch],
            ["ClientPaymentDetailsScreen.drawerName", check.drawer_name],
            ["ClientPaymentDetailsScreen.checkDate", check.check_date],
            ["ClientPaymentDetailsScreen.checkNumber", check.check_number],
            !!reference && ["ClientPaymentDetailsScreen.checkReference", reference],
          ]}
        />
      )}
      {check && <Separator size={21} />}
      <Row>
        <Title tx="ClientPaymentDetailsScreen.total" size={24} />
        <Title size={26} text={currencyFormat(payment.amount, payment.currency)} />
      </Row>
      <Block style={styles.signature}>
        <Line tx="ClientPaymentDetailsScreen.signature" text={"_".repeat(17)} />
      </Block>
      {!!invoiceFooter && (
        <Block style={styles.footer}>
          <Title size={15} text={invoiceFooter} />
        </Block>
      )}
    </Receipt>
  )
})

/**
 * Only `false` removes a line. A missing value, such as the name of an absent creator, still hands
 * its label to `Line`.
 */
type Fact = [tx: TxKey, value: string | number | null | undefined] | false

/**
 * The label is also the React key, so a label may occur only once in a list.
 */
const Facts = ({ facts }: { facts: readonly Fact[] }) => (
  <Block>{facts.map((fact) => fact && <Line key={fact[0]} tx={fact[0]} text={fact[1]} />)}</Block>
)

const styles = StyleSheet.create({
  signature: { marginVertical: 24 },
  footer: { marginTop: 40, marginBottom: 90 },
})
