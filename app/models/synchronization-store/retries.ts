import { longestPauseMs, shortestPauseMs } from "../../services/offline/pauses"

/** Tries again what couldn't be sent: soon at first, and then ever later, since each attempt costs battery. */
export const retries = (tryAgain: () => void) => {
  let pause = shortestPauseMs
  let timer: ReturnType<typeof setTimeout> | undefined
  return {
    /** To be called after each attempt that left something unsent. */
    goOn(rest: keyof typeof longestPauseMs) {
      clearTimeout(timer)
      const next = () => {
        pause *= 2
        tryAgain()
      }
      timer = setTimeout(next, Math.min(pause, longestPauseMs[rest]))
    },
    /** Starts again with the shortest pause, when the next attempt is more likely to work. */
    hope() {
      pause = shortestPauseMs
    },
    stop: () => clearTimeout(timer),
  }
}
