import { useEffect } from "react"
import { navigationRef } from "../platform/navigate"

/** Sheets, dialogs and the camera take the first step back: Escape closes the topmost. A question waits for its answer. */
const isCovered = () => {
  if (document.querySelector("dialog[open]")) return true
  const cover = document.querySelector("[role=dialog][aria-modal=true]")
  cover?.dispatchEvent(new KeyboardEvent("keyup", { key: "Escape", bubbles: true }))
  return cover !== null
}

/** The browser's back button does what a phone's does. */
export const useBackButtonHandler = (canExit: (routeName: string) => boolean) =>
  useEffect(() => {
    // Its one step back lands on this entry, which is at once laid down again.
    const holdPage = () => history.pushState(null, "", location.href)
    const goBack = () => {
      if (isCovered()) return holdPage()
      const route = navigationRef.isReady() ? navigationRef.getCurrentRoute() : undefined
      if (navigationRef.isReady() && navigationRef.canGoBack()) navigationRef.goBack()
      else if (route && canExit(route.name)) return history.back()
      holdPage()
    }
    holdPage()
    addEventListener("popstate", goBack)
    return () => removeEventListener("popstate", goBack)
  }, [canExit])
