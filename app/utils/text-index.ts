/**
 * Finds rows by a part of their text, in their order. All texts are joined into one, which is searched twice
 * as fast as thousands of single ones. Case counts: both sides must come in small letters.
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
      // One match is enough for a row: go on after its text.
      place = text.indexOf(wanted, ends[row++])
    }
    return found
  }
}
