import { Platform } from "react-native"

/** An iPhone lets no application talk to these printers. */
export const canPrintReceipts = Platform.OS !== "ios"

/** How wide receipts are drawn, in dots. */
export const paper = { widthDots: 576 }

export const setPaperWidth = (dots: number) => {
  paper.widthDots = dots
}
