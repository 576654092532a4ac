import type { Line } from "./line"

export const pieces = { name: "Piece", factor: 1 }
export const pairs = { name: "Pair", factor: 2 }
export const additive = { type: "additive", rate: 0.16, name: "General" }
export const inclusive = { type: "inclusive", rate: 0.16, name: "Included" }

/** One piece for 1.000, without tax. */
export const lineOf = (changes: Partial<Line> = {}): Line => ({
  qty: 1,
  price: 1000,
  measureunit: pieces,
  variant: { variant_id: "v1", product_id: "p1" },
  ...changes,
})
