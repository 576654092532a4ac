import { compareStructural, reaction } from "mobx"
import { AppState } from "react-native"
import type { SchemaName } from "../../database/engine/types"
import { askAgain, follow } from "../../database/followed"
import { reporting } from "../../utils/failures"

type Row<Question extends readonly unknown[], Found> = {
  /** The records that the answer rests on. */
  of: readonly SchemaName[]
  /** What else of the stores it rests on, such as the visit. */
  on?: () => unknown
  /** The answer goes by the time: who comes back to the application, such as the next morning, sees it anew. */
  isTimely?: boolean
  find: (...question: Question) => Promise<Found>
  show: (found: Found) => void
}

/** The lists that somebody looks at, each with the way to let it rest. */
type Look = Set<(look: Look) => unknown>
let opening: Look | undefined

/** Asks for what somebody looks at. Answers how he turns away: what he asked for doesn't follow its records any more. */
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
 * What a store shows of the phone's records: the answer to the last question.
 *
 *   getReminders: shown({ of: ["Reminder"], find: ReminderHelper.search, show: self.updateReminders })
 *
 * From the first question on, it is asked again by itself whenever what it rests on has changed, whoever changed it. An
 * answer to an older question never shows. Screens ask through `useShown`, so that a covered one costs nothing.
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
  // The next screen, or another part of this one, may look at the list too, and needs it to go on following.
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
  /** The list is closed: an answer that is still on its way doesn't open it again. */
  const forget = () => {
    question = undefined
    end()
  }
  return Object.assign(ask, { forget })
}
