import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { observer } from "mobx-react-lite"
import { useStores } from "../models"
import { AdminTabTabs } from "./admin-tabs"
import { guarded, shownAtOnce } from "./layouts"
import { RepresentativeDrawer } from "./representative-drawer"
import { screen, screensOverAll } from "./screens"
import { ServiceTabs } from "./service-tabs"
import { goesBack, onlyFromEdge } from "./small-stacks"

const Stack = createNativeStackNavigator()

/** The screens depend on the sign-in. The first one opens. */
export const RootStack = observer(function RootStack() {
  const { isSignedIn, isLoginAsAdmin } = useStores().authStore
  return (
    <Stack.Navigator
      screenOptions={{ ...onlyFromEdge, headerShown: false }}
      screenLayout={guarded}
      UNSTABLE_router={goesBack}
    >
      {isSignedIn ? (
        <>
          {isLoginAsAdmin && <Stack.Screen name="adminStack" component={AdminTabTabs} layout={shownAtOnce} />}
          <Stack.Screen name="drawerStack" component={RepresentativeDrawer} layout={shownAtOnce} />
          <Stack.Screen name="serviceScreen" component={ServiceTabs} />
          {screensOverAll.map((name) => (
            <Stack.Screen key={name} name={name} getComponent={screen(name)} />
          ))}
        </>
      ) : (
        <Stack.Screen name="loginScreen" getComponent={screen("loginScreen")} layout={shownAtOnce} />
      )}
    </Stack.Navigator>
  )
})
