/*
 * Turns the lines of a text printout into pictures, by rendering them as a receipt and capturing
 * it. Once mounted, the effect captures the receipt, reads each picture as base64 and hands the
 * list to the drawn callback, or the error to the failed one. The lines are recorded printer
 * calls, and a switch picks the element that stands for each.
 */
import { useEffect, useRef } from "react"
import { StyleSheet, View } from "react-native"
import { isRTL } from "../../i18n"
import { releaseCapture } from "../../platform/capture"
import { type PrintedLine, paper } from "../../platform/printer"
import { typography } from "../../theme"
import { imageToBase64 } from "../../utils/files"
import { Block, Line, Logo, PrintTime, Receipt, type ReceiptHandle, ReceiptPaper, Title } from "../receipt"
import type { Drawing } from "./text-printout"

const DrawnLines = ({ lines, drawn, failed }: Drawing) => {
  const receipt = useRef<ReceiptHandle>(null)
  // An effect runs after the lines are rendered, so the ref is set by then. Each printout brings
  // new callbacks, which makes the effect run again if the component is still mounted.
  useEffect(() => {
    const draw = async () => {
      // Without a receipt the result is an empty list, not an error.
      const pictures = (await receipt.current?.capture()) ?? []
      const contents = await Promise.all(pictures.map(({ address }) => imageToBase64(address)))
      // Only after all pictures are read, because the addresses are of no use once released.
      for (const { address } of pictures) releaseCapture(address)
      return contents
    }
    // One of the two callbacks settles the promise that the printout waits for, so a failure at
    // any step above reaches the caller.
    draw().then(drawn, failed)
  }, [drawn, failed])

  // Has to be rendered to be captured, but lies behind the screen, takes no room in the layout and
  // is hidden from screen readers.
  return (
    <View aria-hidden style={styles.behind}>
      <ReceiptPaper ref={receipt} width={paper.widthDots}>
        <Receipt>
          {lines.map((line, index) => (
            <Block key={index}>{drawLine(line)}</Block>
          ))}
        </Receipt>
      </ReceiptPaper>
    </View>
  )
}
/**
 * A default export, because React's lazy loading expects one.
 */
export default DrawnLines

/**
 * The name of the call also tells TypeScript the types of its arguments, which are read by
 * position.
 */
const drawLine = (line: PrintedLine) => {
  switch (line.call) {
    case "printCompanyHeader": {
      const [logo, name] = line.with
      return (
        <>
          <Logo logo={logo} />
          <Title size={22} text={name} />
        </>
      )
    }
    case "printInvoiceRepData": {
      // The order has to match the arguments of the call. The last one, the phone part, is printed
      // in front of the client's name.
      const [rep, client, date, serial, phonePart] = line.with
      return (
        <View style={styles.facts}>
          <Line tx="ClientInvoiceDetailsScreen.repName" text={rep} />
          <Line tx="ClientInvoiceDetailsScreen.clientName" text={phonePart + client} />
          <Line tx="ClientInvoiceDetailsScreen.date" text={date} />
          <Line tx="printFormScreen.formID" text={serial} />
        </View>
      )
    }
    case "printQuestion":
      return <Line size={20} text={line.with[0]} style={[styles.question, onSide(line.with[1])]} />
    case "printAnswer":
      return <Line size={20} text={line.with[0]} style={onSide(line.with[1])} />
    // The question stands above its chosen values, one to a line: "a" and "b" become "• a" and "•
    // b".
    case "printFormMultiList":
      return (
        <>
          <Line size={20} text={line.with[0]} style={[styles.question, onSide("right")]} />
          <Line
            size={20}
            text={line.with[1].map((value) => `• ${value}`).join("\n")}
            style={onSide("right")}
          />
        </>
      )
    case "printInvoiceSignArea":
      return (
        <Line
          tx="inventoryReportScreen.signature"
          joint=": "
          text={"_".repeat(20)}
          style={styles.signature}
        />
      )
    case "printForumsFooter":
      return <Title size={line.with[1]} text={line.with[0]} />
    case "printTime":
      return <PrintTime />
  }
}

/**
 * In a right-to-left layout "left" comes out on the right, so a line meant for the right side has
 * to ask for "left". The centre stays as it is.
 */
const opposite = { left: "right", center: "center", right: "left" } as const

/**
 * Aligns a text to this side of the paper in either language. Elsewhere, "left" means the start of the line.
 */
const onSide = (align: keyof typeof opposite) => ({ textAlign: isRTL() ? opposite[align] : align })

const styles = StyleSheet.create({
  behind: { position: "absolute", top: 0, start: 0, zIndex: -1 },
  facts: { marginVertical: 12 },
  question: { marginTop: 8, fontFamily: typography.bold },
  signature: { marginVertical: 40 },
})
