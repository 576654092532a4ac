import type { Database, RecordOf } from "../database/engine/types"
import { recordIds } from "../database/record-ids"
import { database, written } from "../database/records"
import { translate } from "../i18n"

const kinds = ["invoice", "proforma", "returns", "payment", "settlement", "transfer", "frm_count"] as const
/** The kinds of documents that are numbered, each with its own counter. */
export type CountedKind = (typeof kinds)[number]
type Counters = Omit<RecordOf<"SerialActivity">, "id">

/**
 * Each representative has separate counters, which stay on the phone after a sign-out with unsent documents.
 */
const ownerOf = (db: Database) => db.get("User", recordIds.USER_SCHEMA_ID)?.user_id ?? ""

/** Before the back office has sent its counts, only forms can be numbered. */
const unknown = { ...Object.fromEntries(kinds.map((kind) => [kind, null])), frm_count: 0 } as Counters

const countersOf = (db: Database) => db.get("SerialActivity", ownerOf(db)) ?? unknown

/**
 * The number of the last document of a kind, for a transaction that makes the next one. Fails if it isn't
 * known: the next number could be taken already.
 */
export function lastCount(db: Database, kind: CountedKind) {
  const count = countersOf(db)[kind]
  if (count === null) throw new Error(translate("errorsHandler.serials"))
  return count
}

export const isCounted = (db: Database, kind: CountedKind) => countersOf(db)[kind] !== null

/**
 * Call it in the transaction that queues the document, so that no number is given twice. Unknown counts stay
 * unknown, and don't block documents that need no number of that kind.
 */
export function raiseCounts(db: Database, ...raised: readonly CountedKind[]) {
  const known = raised.filter((kind) => isCounted(db, kind))
  const counts = Object.fromEntries(known.map((kind) => [kind, lastCount(db, kind) + 1]))
  db.save("SerialActivity", { ...countersOf(db), ...counts, id: ownerOf(db) })
}

/** How many documents of each kind the representative has made. */
export const SerialActivityHelper = {
  /** A count that the back office hasn't sent yet is null. */
  async get(): Promise<Counters> {
    return countersOf(database())
  },

  /** Fails if the count isn't known. */
  increaseCount: (kind: CountedKind) =>
    written((db) => {
      lastCount(db, kind)
      raiseCounts(db, kind)
    }),

  /**
   * Stores the back office's counts. No count falls, because the back office doesn't know of queued
   * documents. A kind that is missing in the answer has no document yet, and begins with number 1.
   */
  update: (received: { readonly [Kind in CountedKind]?: number | null }) =>
    written((db) => {
      const stored = countersOf(db)
      const counts = kinds.map((kind) => [kind, Math.max(stored[kind] ?? 0, received[kind] ?? 0)])
      db.save("SerialActivity", { ...Object.fromEntries(counts), id: ownerOf(db) })
    }),
}
