export { Receipt, type ReceiptHandle, ReceiptImage, ReceiptPaper } from "./receipt"
