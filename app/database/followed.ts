import type { SchemaName } from "./engine/types"
import { database } from "./records"

/** Long enough for the next page of a pull. What a person does himself shows at once. */
const untilNextPageMs = 300

type Ask = () => Promise<unknown>

const outdated = new Set<Ask>()
let timer: ReturnType<typeof setTimeout> | undefined
let showing: Promise<unknown> = Promise.resolve()

/** Asks again whatever is out of date. Resolves when everything that follows the records shows them as they are now. */
export const changesShown = () => {
  clearTimeout(timer)
  const asks = [...outdated]
  outdated.clear()
  showing = Promise.all([showing, ...asks.map((ask) => ask())])
  return showing
}

/** Asks again in a moment, once for all that changes until then. */
export const askAgain = (ask: Ask, afterMs = 0) => {
  outdated.add(ask)
  clearTimeout(timer)
  timer = setTimeout(changesShown, afterMs)
}

/**
 * Asks again whenever records of these schemas have changed, until the answer is called. `ask` reports its own failures,
 * and never waits for a pull: a pull ends when what it brought is shown.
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
