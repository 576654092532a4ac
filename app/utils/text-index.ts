/**
 * Finds rows by a part of their text, in their order. The texts stand in one, line by line: looking through that takes half
 * as long as through thousands of them. They are compared as they are, so both sides come in small letters.
 */
export const textIndex = <Row>(rows: readonly Row[], textOf: (row: Row) => string) => {
  const texts = rows.map(textOf)
  const text = texts.join("\n")
  const ends: number[] = []
  for (const { length } of texts) ends.push((ends.at(-1) ?? 0) + length + 1)

  return (wanted: string): readonly Row[] => {
    if (!wanted) return rows
    const found: Row[] = []
    let row = 0
    let place = text.indexOf(wanted)
    while (place >= 0) {
      while ((ends[row] as number) <= place) row++
      found.push(rows[row] as Row)
      // One hit is enough for a record: the search goes on behind its text.
      place = text.indexOf(wanted, ends[row++])
    }
    return found
  }
}
