import { BackHandler } from "react-native"

/** Handles the back key with `goBack` alone, until the answered function is called. */
export const takeBackKey = (goBack: () => void) => {
  const key = BackHandler.addEventListener("hardwareBackPress", () => {
    goBack()
    return true
  })
  return () => key.remove()
}
