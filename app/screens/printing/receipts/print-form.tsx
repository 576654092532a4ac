import { memo } from "react"
import { StyleSheet } from "react-native"
import { AnswerRow, Question, shownAnswers } from "../../../components/answers"
import { useShownAddress } from "../../../components/photo"
import {
  Block,
  type Company,
  Line,
  Logo,
  PrintTime,
  Receipt,
  ReceiptImage,
  StreetAddress,
  Title,
} from "../../../components/receipt"
import type { RootStore } from "../../../models"
import { color, typography } from "../../../theme"
import { getFormattedDate, leftToRight } from "../../../utils"
import type { NamedAnswer } from "../../../utils/form-answers"

type Forms = RootStore["formStore"]

type PrintFormProps = Omit<Company, "taxNumber"> & {
  selectedFormHistory: Forms["selectedFormHistory"]
  selectedFormData: Forms["selectedFormData"]
  repName?: string | null
  // The code of the client in the form, if it is known.
  clientCode?: string | null
  formattedAddress?: string | null
}

/** A filled form with all its answers. */
export const PrintForm = memo(function PrintForm({
  logo,
  nameOnInvoice,
  invoiceFooter,
  selectedFormHistory,
  selectedFormData,
  repName,
  clientCode,
  formattedAddress,
}: PrintFormProps) {
  const { client_name, time, serial_number, results } = selectedFormHistory
  return (
    <Receipt>
      <Logo logo={logo} />
      {!!nameOnInvoice && <Title size={21} text={nameOnInvoice} />}
      <Block style={styles.title}>
        <Title size={25} text={selectedFormData.formTitle} style={styles.semiBold} />
      </Block>
      <Block>
        <Line
          tx="ClientInvoiceDetailsScreen.clientName"
          text={[client_name, clientCode && leftToRight(clientCode)].filter(Boolean).join(" - ")}
        />
        <Line tx="ClientInvoiceDetailsScreen.repName" text={repName} />
        <Line
          tx="ClientInvoiceDetailsScreen.date"
          text={getFormattedDate(time, "MMM D, YYYY - h:mm A", "paper")}
        />
        <Line tx="printFormScreen.formID" text={serial_number?.formatted} />
      </Block>
      <Block style={styles.heading}>
        <Title tx="printFormScreen.formDetails" size={21} />
      </Block>
      {shownAnswers(results, ["photo", "signature"]).map((answer) => (
        <Block key={answer.key} style={styles.answer}>
          <AnswerRow answer={answer} picture={(given) => <Picture answer={given} />} />
        </Block>
      ))}
      <Block style={styles.footer}>
        {!!invoiceFooter && <Title size={15} text={invoiceFooter} />}
        <StreetAddress formattedAddress={formattedAddress} />
        <PrintTime />
      </Block>
    </Receipt>
  )
})

const Picture = ({ answer: { name, type, value } }: { answer: NamedAnswer }) => {
  const uri = useShownAddress(typeof value === "string" ? value : "")
  return (
    <Question text={name}>
      {uri && <ReceiptImage uri={uri} style={type === "signature" ? styles.signature : styles.picture} />}
    </Question>
  )
}

const styles = StyleSheet.create({
  title: { marginTop: 8, paddingTop: 8, borderTopWidth: 2, borderColor: color.dark },
  semiBold: { fontFamily: typography.thin },
  heading: { marginVertical: 16, borderBottomWidth: 1, borderColor: color.dark },
  answer: { marginBottom: "5%" },
  picture: { width: 100, height: 100 },
  // Smaller, the thin strokes of a signature would break on the paper.
  signature: { width: "100%", height: 220 },
  footer: { paddingBottom: "15%" },
})
