export { SignatureCanvas } from "./signature-canvas"
