import { useEffect } from "react"
import { backKeyTaker } from "../platform/back-key/index.web"
import { navigationRef } from "../platform/navigate"

/** Whether an alert is open, which has to be answered first. */
const isAsking = () => document.querySelector("dialog[open]") !== null

/** How often in a row, without a touch in between, the browser's back button leads from screen to screen. */
const stepsAhead = 10
/** How many of these steps are left below the current history entry. */
const stepsLeft = (): number => history.state?.stepsLeft ?? 0

/**
 * Adds history entries ahead; each step back uses one. This has to happen during a press: the browser's back
 * button skips entries that a page adds without one, also in `popstate`, and would leave the application.
 * Tests that go back by script don't notice, because only the button itself does so.
 */
const laySteps = () => {
  while (stepsLeft() < stepsAhead) history.pushState({ stepsLeft: stepsLeft() + 1 }, "")
}

/** The browser's back button does what a phone's does. */
export const useBackButtonHandler = (canExit: (routeName: string) => boolean) =>
  useEffect(() => {
    laySteps()
    let before = stepsLeft()
    const goBack = () => {
      const isForward = stepsLeft() > before
      before = stepsLeft()
      if (isForward || isAsking()) return
      const taker = backKeyTaker()
      if (taker) return taker()
      if (!navigationRef.isReady()) return
      const route = navigationRef.getCurrentRoute()
      if (navigationRef.canGoBack()) navigationRef.goBack()
      else if (route && canExit(route.name)) history.go(-(stepsLeft() || 1))
    }
    const press = () => {
      laySteps()
      before = stepsLeft()
    }
    addEventListener("popstate", goBack)
    addEventListener("click", press, true)
    addEventListener("keydown", press, true)
    return () => {
      removeEventListener("popstate", goBack)
      removeEventListener("click", press, true)
      removeEventListener("keydown", press, true)
    }
  }, [canExit])
