export * from "./parts"
export { Receipt, type ReceiptHandle, ReceiptImage, ReceiptPaper } from "./receipt"
