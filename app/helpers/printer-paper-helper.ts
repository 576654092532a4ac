import { database } from "../database/records"
import { changeOthers } from "./other-helper"

const defaultWidth = 576

/** How wide receipts are printed. Belongs to this phone. Holds no state: make one where you need it. */
export class PrinterPaperHelper {
  async getPaperWidth() {
    return database().get("Others", "others")?.printerWidthPaper ?? defaultWidth
  }

  setPaperWidth(printerWidthPaper: number) {
    return changeOthers({ printerWidthPaper })
  }
}
