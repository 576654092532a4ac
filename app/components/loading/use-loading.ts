import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useEffect, useRef, useState } from "react"
import { showFailure } from "../../utils/toast"

/**
 * What is being fetched for a screen. People ask faster than phones and networks answer, and an older answer can come last:
 * only that to the last question counts. A screen that loads as it opens begins with `true`: it doesn't flash up empty, and once
 * it was left nobody is told that the loading has failed.
 */
export const useLoading = (isLoadingFirst = false) => {
  const [state, setState] = useState<"loading" | "more" | "done">(isLoadingFirst ? "loading" : "done")
  const latest = useRef(0)
  const giveUp = useRef(() => {})

  /**
   * `shown` is called when the first of it shows, while the rest is still coming. `take` gets the answer, and `fail` the
   * failure, unless something else was asked meanwhile. A press waits for it, and does nothing until then, only as long as the
   * answer is wanted.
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
  /** Nobody waits for the answer any more. */
  const forget = useCallback(() => {
    latest.current++
    giveUp.current()
    setState("done")
  }, [])
  useEffect(() => (isLoadingFirst ? forget : undefined), [isLoadingFirst, forget])
  return { isLoading: state === "loading", isMoreComing: state === "more", load, forget }
}

/**
 * For what only this screen shows or opens. Who has left before it came hears no more of it, also after his return: `take` has to
 * do the opening.
 */
export const useFetching = () => {
  const { load, forget, isLoading } = useLoading()
  useFocusEffect(useCallback(() => forget, [forget]))
  return { isLoading, load }
}
