import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useEffect, useRef, useState } from "react"
import { showFailure } from "../../utils/toast"

/**
 * Loads data for a screen. If loads overlap, only the latest answer counts, because an older one can arrive
 * last. A screen that loads as it opens passes `true`: it starts as loading instead of empty, and once it is
 * closed, the answer or failure is dropped.
 */
export const useLoading = (isLoadingFirst = false) => {
  const [state, setState] = useState<"loading" | "more" | "done">(isLoadingFirst ? "loading" : "done")
  const latest = useRef(0)
  const giveUp = useRef(() => {})

  /**
   * `work` calls `shown` when the first part shows, while the rest is still loading. `take` gets the answer
   * and `fail` the failure, unless another load has started. The promise also ends with `forget`, so that a
   * button that waits for it works again.
   */
  const load = useCallback(
    async <Answer>(
      work: (shown: () => void) => Promise<Answer>,
      take?: (answer: Answer) => void,
      fail: (error: unknown) => void = showFailure,
    ) => {
      const own = ++latest.current
      const isLatest = () => own === latest.current
      setState("loading")
      const givenUp = new Promise<void>((resolve) => {
        giveUp.current = resolve
      })
      const get = async () => {
        try {
          const answer = await work(() => isLatest() && setState("more"))
          if (isLatest()) take?.(answer)
        } catch (error) {
          if (isLatest()) fail(error)
        }
        if (isLatest()) setState("done")
      }
      await Promise.race([get(), givenUp])
    },
    [],
  )
  /** Drops the answer, because the screen doesn't need it any more. */
  const forget = useCallback(() => {
    latest.current++
    giveUp.current()
    setState("done")
  }, [])
  useEffect(() => (isLoadingFirst ? forget : undefined), [isLoadingFirst, forget])
  return { isLoading: state === "loading", isMoreComing: state === "more", load, forget }
}

/**
 * Loads data that only this screen shows or opens. Leaving the screen drops the answer for good, so what
 * follows it, such as opening another screen, has to be done in `take`.
 */
export const useFetching = () => {
  const { load, forget, isLoading } = useLoading()
  useFocusEffect(useCallback(() => forget, [forget]))
  return { isLoading, load }
}
