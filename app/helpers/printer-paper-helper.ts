import { database, OthersCollection } from "../database/records"

const defaultWidth = 576

/** How wide receipts are printed. Belongs to this phone. Holds no state: make one where you need it. */
export class PrinterPaperHelper {
  async getPaperWidth() {
    return database().get("Others", "others")?.printerWidthPaper ?? defaultWidth
  }

  setPaperWidth(printerWidthPaper: number) {
    return new OthersCollection({ printerWidthPaper }).updateRealm()
  }
}
