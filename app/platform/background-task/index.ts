import { AppState } from "react-native"
import { reportError } from "../crash-reporter"

/** Runs the task once, after the screen has answered whatever the person is doing. */
export const runInBackground = (task: () => unknown) => {
  const run = () =>
    void Promise.resolve()
      .then(task)
      .catch((error) => reportError("running a task in the background", error))
  // While the application is hidden nobody waits for a screen, and Android lets its timers stand still.
  if (AppState.currentState === "active") setTimeout(run, 0)
  else run()
}

/** Half a frame: nobody notices that the screen waits so long. */
const turnMs = 8

/** For long work that shares its time with the screen: it goes on until its turn is over, and then waits for the next. */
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
