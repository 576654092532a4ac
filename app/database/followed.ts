import type { SchemaName } from "./engine/types"
import { database } from "./records"

/** During a pull, lists wait this long for its next page. The user's own changes show at once. */
const untilNextPageMs = 300

type Ask = () => Promise<unknown>

const outdated = new Set<Ask>()
let timer: ReturnType<typeof setTimeout> | undefined
let showing: Promise<unknown> = Promise.resolve()

/** Runs all outdated queries again. Resolves when every list that follows the records is up to date. */
export const changesShown = () => {
  clearTimeout(timer)
  const asks = [...outdated]
  outdated.clear()
  showing = Promise.all([showing, ...asks.map((ask) => ask())])
  return showing
}

/** Runs the query again after a moment, once for all changes until then. */
export const askAgain = (ask: Ask, afterMs = 0) => {
  outdated.add(ask)
  clearTimeout(timer)
  timer = setTimeout(changesShown, afterMs)
}

/**
 * Calls `ask` whenever records of these schemas have changed, until the returned function is called. `ask`
 * reports its own failures, and must not wait for a pull: the pull itself waits until its records are shown.
 */
export const follow = (schemas: readonly SchemaName[], ask: Ask) => {
  const db = database()
  const stops = schemas.map((schema) =>
    db.onChange(schema, () => askAgain(ask, db.isReceiving ? untilNextPageMs : 0)),
  )
  return () => {
    outdated.delete(ask)
    for (const stop of stops) stop()
  }
}
