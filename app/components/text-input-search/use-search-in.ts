import { useDeferredValue, useMemo, useState } from "react"
import { searchable } from "../../utils/text"

/**
 * Searches rows that are all loaded, for those whose words contain the typed text. `wordsOf` may depend only
 * on the row.
 */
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
