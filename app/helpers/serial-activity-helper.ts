import type { Database, RecordOf } from "../database/engine/types"
import { recordIds } from "../database/record-ids"
import { database, written } from "../database/records"
import { translate } from "../i18n"

const kinds = ["invoice", "proforma", "returns", "payment", "settlement", "transfer", "frm_count"] as const
/** What is numbered, each kind by itself. */
export type CountedKind = (typeof kinds)[number]
type Counters = Omit<RecordOf<"SerialActivity">, "id">

/** Each representative has counters of his own: those of somebody who left unsent documents here outlive him. */
const ownerOf = (db: Database) => db.get("User", recordIds.USER_SCHEMA_ID)?.user_id ?? ""

/** Only forms are numbered without the back office having told where it stands. */
const unknown = { ...Object.fromEntries(kinds.map((kind) => [kind, null])), frm_count: 0 } as Counters

const countersOf = (db: Database) => db.get("SerialActivity", ownerOf(db)) ?? unknown

/**
 * The number of the last document of a kind, for a transaction that makes the next one. Fails where it isn't known: a
 * number that may be taken is none.
 */
export function lastCount(db: Database, kind: CountedKind) {
  const count = countersOf(db)[kind]
  if (count === null) throw new Error(translate("errorsHandler.serials"))
  return count
}

export const isCounted = (db: Database, kind: CountedKind) => countersOf(db)[kind] !== null

/**
 * As part of the transaction that queues the document: then no number is ever given twice. A count that isn't known stays so:
 * it holds up no document that needs no number of it.
 */
export function raiseCounts(db: Database, ...raised: readonly CountedKind[]) {
  const known = raised.filter((kind) => isCounted(db, kind))
  const counts = Object.fromEntries(known.map((kind) => [kind, lastCount(db, kind) + 1]))
  db.save("SerialActivity", { ...countersOf(db), ...counts, id: ownerOf(db) })
}

/** How many documents of each kind the representative has made. */
export const SerialActivityHelper = {
  /** A count that the back office has yet to tell is null. */
  async get(): Promise<Counters> {
    return countersOf(database())
  },

  /** Fails where the count isn't known. */
  increaseCount: (kind: CountedKind) =>
    written((db) => {
      lastCount(db, kind)
      raiseCounts(db, kind)
    }),

  /**
   * Takes over what the back office knows. It doesn't know of documents that still wait here, so no count falls. A kind that
   * it leaves out has no document yet: somebody new begins with number 1.
   */
  update: (received: { readonly [Kind in CountedKind]?: number | null }) =>
    written((db) => {
      const stored = countersOf(db)
      const counts = kinds.map((kind) => [kind, Math.max(stored[kind] ?? 0, received[kind] ?? 0)])
      db.save("SerialActivity", { ...Object.fromEntries(counts), id: ownerOf(db) })
    }),
}
