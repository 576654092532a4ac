import { isRecent } from "./recent"

/** How long after a press the second one of an impatient thumb may come. */
export const doublePressMs = 400

/**
 * Tells whether a press is the second one of an impatient thumb. Where the first takes something out of a list, it would
 * fall on what has moved into that place.
 */
export const doublePresses = () => {
  let pressedAt = 0
  return () => {
    if (isRecent(pressedAt, doublePressMs)) return true
    pressedAt = Date.now()
    return false
  }
}
