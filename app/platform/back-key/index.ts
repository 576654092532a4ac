import { BackHandler } from "react-native"

/** Whoever takes the back key last has it alone, until he gives it back by what this answers. */
export const takeBackKey = (goBack: () => void) => {
  const key = BackHandler.addEventListener("hardwareBackPress", () => {
    goBack()
    return true
  })
  return () => key.remove()
}
