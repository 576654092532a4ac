import { useCallback, useRef, useState } from "react"
import { showFailure } from "../../utils/toast"

/**
 * What is being fetched for a screen. Only the last request counts: its answer is the one that will show. A screen that
 * loads as it opens begins with `true`, so that it doesn't flash up empty.
 */
export const useLoading = (isLoadingFirst = false) => {
  const [state, setState] = useState<"loading" | "more" | "done">(isLoadingFirst ? "loading" : "done")
  const latest = useRef(0)

  /** `shown` is called when the first of it shows, while the rest is still coming. */
  const load = useCallback(async (work: (shown: () => void) => Promise<unknown>) => {
    const own = ++latest.current
    const become = (next: typeof state) => {
      if (own === latest.current) setState(next)
    }
    setState("loading")
    try {
      await work(() => become("more"))
    } catch (error) {
      if (own === latest.current) showFailure(error)
    }
    become("done")
  }, [])
  return { isLoading: state === "loading", isMoreComing: state === "more", load }
}
