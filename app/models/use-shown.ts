import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useRef } from "react"
import { lookAt } from "./extensions/shown"

/**
 * Asks for what a screen shows: when it opens, at each return to it, and when the question (`on`) changes.
 *
 *   useShown(() => serviceStore.getAssets(query), [query])
 *
 * The lists that `ask` asks for before it first waits follow their records until the screen is covered.
 */
export const useShown = (ask: () => unknown, on: readonly unknown[] = []) => {
  const latest = useRef(ask)
  latest.current = ask
  // biome-ignore lint/correctness/useExhaustiveDependencies: the question is the caller's
  useFocusEffect(useCallback(() => lookAt(() => latest.current()), on))
}
