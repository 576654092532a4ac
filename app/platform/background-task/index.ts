import { AppState } from "react-native"
import { reportError } from "../crash-reporter"

/** Runs the task once, after the screen has handled the current touch. */
export const runInBackground = (task: () => unknown) => {
  const run = () =>
    void Promise.resolve()
      .then(task)
      .catch((error) => reportError("running a task in the background", error))
  // In the background no screen has to stay responsive, and Android pauses timers there.
  if (AppState.currentState === "active") setTimeout(run, 0)
  else run()
}

/** Half a frame: a screen that waits this long doesn't visibly stutter. */
const turnMs = 8

/** Splits long work, so that the screen stays responsive: work until `isOver()`, then await `next()`. */
export const turns = () => {
  let start = Date.now()
  return {
    isOver: () => Date.now() - start >= turnMs,
    async next() {
      await new Promise<void>((resolve) => runInBackground(resolve))
      start = Date.now()
    },
  }
}
