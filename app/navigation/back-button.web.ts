import { useEffect } from "react"
import { backKeyTaker } from "../platform/back-key/index.web"
import { navigationRef } from "../platform/navigate"

/** A question of the browser waits for its answer. */
const isAsking = () => document.querySelector("dialog[open]") !== null

/** So many steps back in a row, without a touch in between, still lead from screen to screen. */
const stepsAhead = 10
/** How many the browser still has below the entry where it is. */
const stepsLeft = (): number => history.state?.stepsLeft ?? 0

/**
 * Each step back uses up one of these entries. They are laid down ahead, while somebody presses something: Chromium's button
 * passes over whatever a page adds without a touch, also in `popstate`, and would leave the application. A test that goes
 * back by Playwright doesn't notice, since only the button itself does so.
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
