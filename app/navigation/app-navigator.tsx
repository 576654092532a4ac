import { NavigationContainer, type NavigationContainerProps } from "@react-navigation/native"
import { isRTL } from "../i18n"
import { navigationRef } from "../platform/navigate"
import { RootStack } from "./root-stack"

export const AppNavigator = (props: Omit<NavigationContainerProps, "children">) => (
  <NavigationContainer ref={navigationRef} direction={isRTL() ? "rtl" : "ltr"} {...props}>
    <RootStack />
  </NavigationContainer>
)
