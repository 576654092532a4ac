import { isRecent } from "./recent"

/** A second press within this time counts as an accidental double press. */
export const doublePressMs = 400

/**
 * Tells whether a press is the second of an accidental double press. Where the first removes a row, the
 * second would hit the row that has moved up.
 */
export const doublePresses = () => {
  let pressedAt = 0
  return () => {
    if (isRecent(pressedAt, doublePressMs)) return true
    pressedAt = Date.now()
    return false
  }
}

type Place = { readonly pageX: number; readonly pageY: number }
export type Press = { readonly at: number; readonly place?: Place }

let last: Press | undefined
/** Called for every press, with its place on the screen. Only dialogs of the system don't tell the place. */
export const notePress = (place?: Partial<Place>) => {
  const { pageX = 0, pageY = 0 } = place ?? {}
  // A press by keyboard has no place, and is never an accidental second one.
  if (!place || pageX || pageY) last = { at: Date.now(), place: place && { pageX, pageY } }
}

const shields = new Set<(press: Press) => void>()
export const onClosing = (shield: (press: Press) => void) => {
  shields.add(shield)
  return () => void shields.delete(shield)
}
/** Called when a dialog or sheet closes: the second press of a double press would hit what was below it. */
export const noteClosing = () => {
  if (last && isRecent(last.at, doublePressMs)) for (const shield of shields) shield(last)
}
