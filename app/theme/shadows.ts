export const shadows = {
  /** Under a card on its page. */
  card: "0 1px 4px rgba(0, 0, 0, 0.2)",
  /** Under controls that float over a map or a list. */
  floating: "0 2px 8px rgba(0, 0, 0, 0.25)",
} as const
