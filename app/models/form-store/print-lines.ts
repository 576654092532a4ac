import { UserHelper } from "../../helpers/user-helper"
import * as printer from "../../platform/printer"
import { getFormattedDate } from "../../utils/dates"
import { answersOf, type NamedAnswer } from "../../utils/form-answers"
import type { RootStore } from "../root-store/root-store"

/** Splits a text at its line breaks, and into pieces of at most `length` letters. */
const pieces = (text: unknown, length: number) =>
  `${text ?? ""}`.match(new RegExp(`.{1,${length}}`, "gu")) ?? []

// Always Arabic: the printout is for the client, whatever language the representative uses.
const [yes, no] = ["نعم", "لا"]

/** The printed lines of an answer. Without any, its question isn't printed either. */
const linesOf = ({ type, value }: NamedAnswer): readonly string[] => {
  switch (type) {
    case "date":
      return [`${value || " "}`]
    case "number":
    case "barcode_scan":
      return value === "" ? [] : [`${value}`]
    case "boolean":
      return [value ? yes : no]
    case "text":
      return pieces(value, 60)
    default:
      return []
  }
}

const printAnswer = async (answer: NamedAnswer) => {
  const { name, type, value } = answer
  if (value === " " || value === null || value === undefined) return
  if (type === "multi_select") {
    const values = typeof value === "string" ? value.split(",") : (value as string[])
    if (values.length) await printer.printFormMultiList(name, values)
    return
  }
  const lines = linesOf(answer)
  if (lines.length) await printer.printQuestion(name, "right")
  for (const line of lines) await printer.printAnswer(line, "right")
}

/** Prints the shown result as lines of text. Fails if it can't be printed. */
export const printLines = async ({ formStore, settingsStore }: RootStore) => {
  const { results, client_name, time, serial_number } = formStore.selectedFormHistory
  const { logo, name_on_invoice, invoice_footer } = settingsStore.salesSetting
  const { name } = await new UserHelper().getUser()
  const phone = formStore.clientOfHistory?.phone

  await printer.setupPrinter()
  await printer.printCompanyHeader(logo, name_on_invoice, null)
  await printer.printInvoiceRepData(
    name || " ",
    client_name || " ",
    getFormattedDate(time, "YYYY-MM-DD"),
    serial_number?.formatted || " ",
    phone ? `${phone} - ` : "",
  )
  for (const answer of answersOf(results)) await printAnswer(answer)
  await printer.printInvoiceSignArea()
  for (const line of pieces(invoice_footer, 87)) await printer.printForumsFooter(line, 16)
  await printer.printTime()
  await printer.clearPrinterBuffer()
}
