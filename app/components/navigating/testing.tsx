import { createNavigationContainerRef, NavigationContainer } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import type { ComponentProps, ComponentType } from "react"

const Stack = createNativeStackNavigator()
type Router = ComponentProps<typeof Stack.Navigator>["UNSTABLE_router"]

export const Empty = () => null

/** Screens for a test, with the first one open. Render `view`, and open the others with `navigation`. */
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
