import { isRecent } from "./recent"

/** How long after a press the second one of an impatient thumb may come. */
export const doublePressMs = 400

/** Whether a press now can be the second one of an impatient thumb, that did something else with the first. */
export const isJustPressed = (pressedAt: number) => isRecent(pressedAt, doublePressMs)

/**
 * Tells whether a press is the second one of an impatient thumb. Where the first takes something out of a list, it would
 * fall on what has moved into that place.
 */
export const doublePresses = () => {
  let pressedAt = 0
  return () => {
    if (isJustPressed(pressedAt)) return true
    pressedAt = Date.now()
    return false
  }
}
