import { Platform } from "react-native"

/** An iPhone doesn't let applications connect to these printers. */
export const canPrintReceipts = Platform.OS !== "ios"

/** How wide receipts are drawn, in dots. */
export const paper = { widthDots: 576 }

export const setPaperWidth = (dots: number) => {
  paper.widthDots = dots
}
