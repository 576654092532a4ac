import { compareStructural, reaction } from "mobx"
import { AppState } from "react-native"
import type { SchemaName } from "../../database/engine/types"
import { askAgain, follow } from "../../database/followed"
import { reporting } from "../../utils/failures"

type Row<Question extends readonly unknown[], Found> = {
  /** The kinds of records that the answer is read from. */
  of: readonly SchemaName[]
  /** Other values of the stores that the answer depends on, such as the visit. */
  on?: () => unknown
  /**
   * The answer depends on the time: ask again when the application returns to the foreground, such as the next morning.
   */
  isTimely?: boolean
  find: (...question: Question) => Promise<Found>
  show: (found: Found) => void
}

/** The lists that a screen shows, each as a function that stops it from following its records. */
type Look = Set<(look: Look) => unknown>
let opening: Look | undefined

/** Calls `ask`, and answers a function that stops the lists asked for there from following their records. */
export const lookAt = (ask: () => unknown) => {
  const look: Look = new Set()
  opening = look
  try {
    ask()
  } finally {
    opening = undefined
  }
  return () => {
    for (const rest of look) rest(look)
  }
}

/**
 * A list that a store shows from the phone's records: the answer to the last question.
 *
 *   getReminders: shown({ of: ["Reminder"], find: ReminderHelper.search, show: self.updateReminders })
 *
 * After the first question, it is asked again whenever something that the answer depends on changes. An answer to an
 * older question is dropped. Screens ask through `useShown`, so that a covered screen costs nothing.
 */
export const shown = <Question extends readonly unknown[], Found>({
  of,
  on,
  isTimely,
  find,
  show,
}: Row<Question, Found>) => {
  let question: Question | undefined
  let asked = 0
  let answered = 0
  const looks = new Set<Look>()
  let stop: (() => void) | undefined

  const answer = async () => {
    const own = question
    if (!own) return
    const turn = ++asked
    try {
      const found = await find(...own)
      if (own !== question || turn < answered) return
      answered = turn
      show(found)
    } catch (error) {
      if (own === question) throw error
    }
  }
  const again = () => reporting("showing changed records", answer)

  const start = () => {
    const stopFollowing = follow(of, again)
    const stopReacting = on && reaction(on, () => askAgain(again), { equals: compareStructural })
    const returning =
      isTimely && AppState.addEventListener("change", (state) => state === "active" && askAgain(again))
    return () => {
      if (returning) returning.remove()
      stopReacting?.()
      stopFollowing()
    }
  }
  const end = () => {
    stop?.()
    stop = undefined
  }
  // Another screen, or another part of this one, may still show the list: stop only after the last.
  const rest = (from: Look) => {
    looks.delete(from)
    if (looks.size === 0) end()
  }

  const ask = (...next: Question) => {
    question = next
    if (opening) {
      looks.add(opening)
      opening.add(rest)
    }
    stop ??= start()
    return answer()
  }
  /** Ends the list. An answer that still arrives is dropped. */
  const forget = () => {
    question = undefined
    end()
  }
  return Object.assign(ask, { forget })
}
