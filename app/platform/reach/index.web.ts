import { useLayoutEffect, useRef } from "react"
import type { View } from "react-native"

const elementOf = (view: View | null) => view as unknown as HTMLElement | null

/** For a view that may be hidden while it stays in place: then neither pointer, keys nor screen reader get into it. */
export const useOutOfReach = (isHidden: boolean) => {
  const view = useRef<View>(null)
  useLayoutEffect(() => {
    const element = elementOf(view.current)
    // Merely taking no touches isn't enough: whatever inside asks for some by itself would still get them.
    if (element) element.inert = isHidden
  }, [isHidden])
  return view
}

/** For a view that covers all others of its parent: these take no keys while it is there. */
export const useCover = () => {
  const view = useRef<View>(null)
  useLayoutEffect(() => {
    const cover = elementOf(view.current)
    const focused = document.activeElement
    const covered = [...(cover?.parentElement?.children ?? [])].filter(
      (element): element is HTMLElement =>
        element instanceof HTMLElement && element !== cover && !element.inert,
    )
    for (const element of covered) element.inert = true
    return () => {
      for (const element of covered) element.inert = false
      // Who works with keys goes on where he was.
      if (focused instanceof HTMLElement && focused.isConnected) focused.focus({ preventScroll: true })
    }
  }, [])
  return view
}
