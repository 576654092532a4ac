/** A pseudo-random number from 0 up to 1, always the same for the same row and purpose. */
export const dice = (index: number, purpose = 0) => {
  let mixed = Math.imul(index + 1, 0x9e3779b1) ^ Math.imul(purpose + 1, 0x85ebca6b)
  mixed = Math.imul(mixed ^ (mixed >>> 15), 0x2c1b3c6d)
  mixed = Math.imul(mixed ^ (mixed >>> 12), 0x297a2d39)
  return ((mixed ^ (mixed >>> 15)) >>> 0) / 2 ** 32
}

/** Takes the items of a list in turn, so that neighbouring rows differ. */
export const turn = <Item>(list: readonly Item[], index: number) => list[index % list.length]!

export const pick = <Item>(list: readonly Item[], index: number, purpose = 0) =>
  list[Math.floor(dice(index, purpose) * list.length)]!

/**
 * A time some days from today, so that seeded records are always recent: `moment(-1, 9.5)` is yesterday 9:30.
 */
export const moment = (days: number, hours = 0) => {
  const time = new Date()
  time.setHours(Math.floor(hours), (hours % 1) * 60, 0, 0)
  return time.setDate(time.getDate() + days)
}

/** The local day of a moment, "YYYY-MM-DD". */
export const dayOf = (time: number) => {
  const date = new Date(time)
  const digits = (value: number) => String(value).padStart(2, "0")
  return `${date.getFullYear()}-${digits(date.getMonth() + 1)}-${digits(date.getDate())}`
}
