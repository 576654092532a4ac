import { type RefObject, useEffect, useRef } from "react"

type Scrollable = { scrollToOffset(place: { offset: number; animated: boolean }): void }

/** For a list, to be given as its `ref`: what is found for another question is read from its beginning. */
export const useFromTop = <List extends Scrollable>(question: unknown, given?: RefObject<List | null>) => {
  const own = useRef<List>(null)
  const list = given ?? own
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another question leads back
  useEffect(() => list.current?.scrollToOffset({ offset: 0, animated: false }), [question])
  return list
}
