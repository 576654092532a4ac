import { database } from "../database/records"
import { attempt } from "./attempt"

/** The company's forms. Holds no state: make one where you need it. */
export class FormHelper {
  /** Nothing also when it can't be read: then it is fetched anew. */
  getFormById(id: string) {
    return attempt(() => database().get("Form", id), undefined)
  }
}
