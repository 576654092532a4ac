/**
 * Holds a short duration for shared use, typed as exactly 300.
 */
export const timing = {
  /** Milliseconds. */
  quick: 300,
} as const
