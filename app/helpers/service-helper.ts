import { database } from "../database/records"

/** The records of the maintenance module. Holds no state: make one where you need it. */
export class ServiceHelper {
  /** The fields that a company added to the records of a module, such as "rep" or "asset". */
  async getCustomFieldsFromRealm(module: string) {
    const fields = ["_id", "name", "module", "key", "type", "disabled"] as const
    return database()
      .select("CustomField", fields, "module = $0 AND disabled != true", module)
      .map((field) => ({ ...field }))
  }
}
