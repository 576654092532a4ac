export { FormDetails } from "./form-details"
