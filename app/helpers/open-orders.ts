import type { Database, RecordOf } from "../database/engine/types"
import { clientOf } from "./service-lists"

/** The statuses of unfinished work orders. */
export const toDo = ["open", "onhold", "inprogress"]

/** The unfinished work orders. */
export const openOrders = <Field extends keyof RecordOf<"WorkOrder"> & string>(
  db: Database,
  ...fields: readonly Field[]
) => db.select("WorkOrder", fields, "status IN $0 AND disabled != true", toDo).slice()

/** The ids of the clients in unfinished work orders. */
export const clientsInOrders = (db: Database) =>
  openOrders(db, "client").flatMap((order) => clientOf(order)._id ?? [])

/** The forms that unfinished work orders ask for. */
export const formsInOrders = (db: Database) => openOrders(db, "forms").flatMap(({ forms }) => forms)
