export { BluetoothManager } from "./bluetooth-manager"
export { canPrintReceipts, paper, setPaperWidth } from "./paper"
export { getPrinterModule, PRINTER_UNREACHABLE, type PrinterModule } from "./printer-module"
export * from "./text-printout"
