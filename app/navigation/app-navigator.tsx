import { NavigationContainer, type NavigationContainerProps } from "@react-navigation/native"
import { useEffect } from "react"
import { isRTL } from "../i18n"
import { navigationRef } from "../platform/navigate"
import { RootStack } from "./root-stack"
import { readScreensAhead } from "./screens"

export const AppNavigator = (props: Omit<NavigationContainerProps, "children">) => {
  useEffect(readScreensAhead, [])
  return (
    <NavigationContainer ref={navigationRef} direction={isRTL() ? "rtl" : "ltr"} {...props}>
      <RootStack />
    </NavigationContainer>
  )
}
