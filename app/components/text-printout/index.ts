export { TextPrintout } from "./text-printout"
