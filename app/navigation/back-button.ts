import { useEffect } from "react"
import { BackHandler } from "react-native"
import { navigationRef } from "../platform/navigate"

/** Keeps the hardware back button from closing the application by accident. */
export const useBackButtonHandler = (canExit: (routeName: string) => boolean) =>
  useEffect(() => {
    const subscription = BackHandler.addEventListener("hardwareBackPress", () => {
      const route = navigationRef.isReady() ? navigationRef.getCurrentRoute() : undefined
      return !route || !canExit(route.name)
    })
    return () => subscription.remove()
  }, [canExit])
