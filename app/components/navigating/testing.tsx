import { createNavigationContainerRef, NavigationContainer } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import type { ComponentProps, ComponentType } from "react"

const Stack = createNativeStackNavigator()
type Router = ComponentProps<typeof Stack.Navigator>["UNSTABLE_router"]

export const Empty = () => null

/** The screens of a test, of which the first is open: `view` is to be rendered, and `navigation` leads to the others. */
export const stacked = (screens: Readonly<Record<string, ComponentType>>, router?: Router) => {
  const navigation = createNavigationContainerRef<Record<string, object | undefined>>()
  const view = (
    <NavigationContainer ref={navigation}>
      <Stack.Navigator screenOptions={{ headerShown: false }} UNSTABLE_router={router}>
        {Object.entries(screens).map(([name, component]) => (
          <Stack.Screen key={name} name={name} component={component} />
        ))}
      </Stack.Navigator>
    </NavigationContainer>
  )
  return { navigation, view }
}
