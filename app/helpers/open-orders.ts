import type { Database, RecordOf } from "../database/engine/types"
import { clientOf } from "./service-lists"

/** The states of work that isn't over. */
export const toDo = ["open", "onhold", "inprogress"]

/** The work orders that aren't over. */
export const openOrders = <Field extends keyof RecordOf<"WorkOrder"> & string>(
  db: Database,
  ...fields: readonly Field[]
) => db.select("WorkOrder", fields, "status IN $0 AND disabled != true", toDo).slice()

/** Whom they lead to. */
export const clientsInOrders = (db: Database) =>
  openOrders(db, "client").flatMap((order) => clientOf(order)._id ?? [])

/** The forms that they ask for. */
export const formsInOrders = (db: Database) => openOrders(db, "forms").flatMap(({ forms }) => forms)
