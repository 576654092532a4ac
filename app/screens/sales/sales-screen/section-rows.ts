import { Platform } from "react-native"

export type Section<Item> = { readonly title: string; readonly data: readonly Item[] }

/** A row of a list with sections. `section` is the index of its section. */
export type Row<Item> = { readonly section: number } & (
  | { readonly kind: "gap"; readonly height: number }
  | { readonly kind: "title"; readonly title: string }
  | { readonly kind: "item"; readonly item: Item; readonly isLast: boolean }
)

/** All heights are fixed, so that a tab finds its section among thousands of rows without drawing them. */
export const heights = {
  /** Above the first section. */
  top: 10,
  title: Platform.OS === "ios" ? 40 : 30,
  item: 100,
  betweenItems: 0.5,
  /** Below each section. */
  gap: 20,
} as const

/** The rows of all sections, their positions, and the index of the first row of each section. */
export function layOut<Item>(sections: readonly Section<Item>[]) {
  const rows: Row<Item>[] = []
  const layouts: { length: number; offset: number; index: number }[] = []
  const starts: number[] = []
  let offset = 0
  const add = (length: number, row: Row<Item>) => {
    layouts.push({ length, offset, index: rows.length })
    rows.push(row)
    offset += length
  }

  const addGap = (height: number, section: number) => add(height, { kind: "gap", height, section })

  if (sections.length) addGap(heights.top, 0)
  sections.forEach(({ title, data }, section) => {
    starts.push(rows.length)
    add(heights.title, { kind: "title", title, section })
    data.forEach((item, place) => {
      const isLast = place === data.length - 1
      add(heights.item + (isLast ? 0 : heights.betweenItems), { kind: "item", item, isLast, section })
    })
    addGap(heights.gap, section)
  })
  return { rows, layouts, starts }
}
