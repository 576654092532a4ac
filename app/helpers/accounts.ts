import type { ValuesOf } from "../database/engine/types"
import { recordIds } from "../database/record-ids"
import { written } from "../database/records"

const keys = { User: recordIds.USER_SCHEMA_ID, Admin: recordIds.CURRENT_ADMIN_ID }

/** Changes fields of the stored account. Returns false when there is none: it never creates one. */
export const changeAccount = <Name extends keyof typeof keys>(schemaName: Name, values: ValuesOf<Name>) =>
  written((db) => {
    const isStored = db.get(schemaName, keys[schemaName]) !== undefined
    if (isStored) db.save(schemaName, { ...values, _id: keys[schemaName] })
    return isStored
  })
