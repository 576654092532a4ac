import { useLayoutEffect, useRef } from "react"
import type { View } from "react-native"

const elementOf = (view: View | null) => view as unknown as HTMLElement | null

/** For a view that may be hidden while it stays in place: then neither pointer, keys nor screen reader get into it. */
export const useOutOfReach = (isHidden: boolean) => {
  const view = useRef<View>(null)
  useLayoutEffect(() => {
    const element = elementOf(view.current)
    // Disabling touches isn't enough: elements inside that enable them for themselves would still get them.
    if (element) element.inert = isHidden
  }, [isHidden])
  return view
}

/** For a view that covers all others of its parent: these can't be reached by keys while it is there. */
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
      // Puts the keyboard focus back where it was.
      if (focused instanceof HTMLElement && focused.isConnected) focused.focus({ preventScroll: true })
    }
  }, [])
  return view
}
