import { NavigationContext } from "@react-navigation/native"
import { type RefObject, useContext, useEffect, useRef } from "react"

type Scrollable = { scrollToOffset(place: { offset: number; animated: boolean }): void }

/** Scrolls a list to its top when `question` changes. The answer has to be the list's `ref`. */
export const useFromTop = <List extends Scrollable>(question: unknown, given?: RefObject<List | null>) => {
  const navigation = useContext(NavigationContext)
  const own = useRef<List>(null)
  const list = given ?? own
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another question leads back
  useEffect(() => {
    const scroll = () => list.current?.scrollToOffset({ offset: 0, animated: false })
    scroll()
    if (navigation?.isFocused() !== false) return
    // A browser can't scroll a list while another screen covers it, such as the filters.
    const stop = navigation.addListener("focus", () => {
      stop()
      scroll()
    })
    return stop
  }, [question])
  return list
}
