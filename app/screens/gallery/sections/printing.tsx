/*
 * Prints a sample form line by line through the printer module, and shows the same answers on
 * screen as rows. One list of answers feeds both, so paper and screen can be compared.
 */
import { useState } from "react"
import { AnswerRow } from "../../../components/answers"
import { Button } from "../../../components/button"
import { Text } from "../../../components/text"
import * as printer from "../../../platform/printer"
import type { NamedAnswer } from "../../../utils/form-answers"
import { showFailure } from "../../../utils/toast"
import { both, type Section } from "../section"

/**
 * Covers a yes/no answer, an empty text and a multiple choice, whose options are joined by commas
 * in one string. The names are worked out once, when the module loads.
 */
const answers: NamedAnswer[] = [
  { key: "clean", name: both("Is the cooler clean?", "هل الثلاجة نظيفة؟"), type: "boolean", value: true },
  { key: "remark", name: both("Anything else?", "ملاحظات أخرى"), type: "text", value: "" },
  {
    key: "missing",
    name: both("What is missing?", "ما الذي ينقص؟"),
    type: "multi_select",
    value: both("Discounts,Fresh goods,Faster delivery", "خصومات,بضائع طازجة,توصيل أسرع"),
  },
]

/** Prints the same parts as a filled form does. */
const printLines = async () => {
  // Each call is awaited so that the parts are printed in this order. A rejected call skips the
  // rest and reaches the caller.
  await printer.setupPrinter()
  await printer.printCompanyHeader(null, both("Orvanta Trading Co.", "شركة أورفانتا التجارية"), null)
  await printer.printInvoiceRepData("Layla (2)", "مخبز النور (2)", "2026-12-23", "FRM-101-7", "0790000000 - ")
  // Values are printed as plain text here: true becomes "true", and the empty remark an empty
  // string.
  for (const { name, value } of answers) {
    await printer.printQuestion(name, "right")
    await printer.printAnswer(`${value}`, "right")
  }
  // Relies on the multiple choice being third in the list. Splitting at the commas gives three
  // items, so no option may contain a comma itself.
  await printer.printFormMultiList(answers[2]!.name, `${answers[2]!.value}`.split(","))
  await printer.printInvoiceSignArea()
  await printer.printForumsFooter(both("Thank you", "شكراً"), 16)
  await printer.printTime()
  await printer.clearPrinterBuffer()
}

const LinesDemo = () => {
  const [state, setState] = useState("")
  const print = async () => {
    // The address of the browser's stand-in printer.
    printer.getPrinterModule("00:1B:44:11:3A:B7")
    // The text changes to "printed" only after the last call has succeeded; a failure goes to
    // showFailure and leaves the text as it was.
    await printLines().then(() => setState("printed"), showFailure)
  }
  return (
    <>
      <Button text="Print lines" onPress={print} />
      <Text testID="printed">{state}</Text>
    </>
  )
}

export const printingSections: Section[] = [
  { title: "Text printout", Demo: LinesDemo },
  {
    title: "Answers",
    Demo: () => answers.map((answer) => <AnswerRow key={answer.key} answer={answer} picture={() => null} />),
  },
]
