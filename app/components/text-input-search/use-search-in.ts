import { useDeferredValue, useMemo, useState } from "react"
import { searchable } from "../../utils/text"

/** A search within rows that are all there: those of whose words one holds what is typed. `wordsOf` goes by the row alone. */
export const useSearchIn = <Row>(rows: readonly Row[], wordsOf: (row: Row) => string) => {
  const [text, setText] = useState("")
  // The field shows each key at once; a long list follows when there is time.
  const wanted = useDeferredValue(text).trim()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same for a row, whoever asks
  const found = useMemo(() => {
    const term = searchable(wanted)
    return term ? rows.filter((row) => searchable(wordsOf(row)).includes(term)) : rows
  }, [rows, wanted])
  return { text, setText, wanted, found }
}
