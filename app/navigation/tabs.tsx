import { type BottomTabNavigationOptions, createBottomTabNavigator } from "@react-navigation/bottom-tabs"
import type { ComponentType } from "react"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { headerTitleStyle } from "../components/header-controls"
import { Icon, type IconType } from "../components/icon"
import { type TxKey, translate } from "../i18n"
import { color, typography } from "../theme"
import { guarded } from "./layouts"
import { type ScreenName, screen } from "./screens"

export type TabRow = {
  title: TxKey
  icon: string
  iconType: IconType
  /** Turns the icon, in degrees. */
  turned?: number
  /** The header's title, if it differs from the tab's. */
  headerTx?: TxKey
  /**
   * Further options of the header. Set by the screen itself, they would come late, and make the header jump.
   */
  header?: BottomTabNavigationOptions
  /** What the tab shows, if it isn't the screen of the same name. */
  shows?: ComponentType
}

const Tab = createBottomTabNavigator()

export const Tabs = ({
  tabs,
  options,
}: {
  tabs: Readonly<Record<string, TabRow>>
  options?: BottomTabNavigationOptions
}) => {
  const { bottom } = useSafeAreaInsets()
  return (
    <Tab.Navigator
      screenLayout={guarded}
      screenOptions={{
        headerTitleAlign: "left",
        headerTitleAllowFontScaling: false,
        headerTitleStyle,
        headerShadowVisible: false,
        tabBarAllowFontScaling: false,
        tabBarHideOnKeyboard: true,
        tabBarLabelPosition: "below-icon",
        tabBarActiveTintColor: color.darkPurple,
        tabBarInactiveTintColor: color.palette.MainGray,
        // On a narrow phone a long title takes the room between the tabs, too.
        tabBarLabelStyle: { fontFamily: typography.primary, marginHorizontal: -5, maxWidth: "115%" },
        // The typeface needs more height than the navigator's own: Arabic letters reach far below the line.
        tabBarStyle: { height: 60 + bottom },
        ...options,
      }}
    >
      {Object.entries(tabs).map(([name, { title, icon, iconType, turned = 0, headerTx, header, shows }]) => (
        <Tab.Screen
          key={name}
          name={name}
          getComponent={shows ? () => shows : screen(name as ScreenName)}
          options={{
            title: translate(title),
            ...(headerTx && { headerTitle: translate(headerTx) }),
            ...header,
            tabBarIcon: ({ color: tint, size }) => (
              <Icon
                type={iconType}
                name={icon}
                size={size}
                color={tint}
                style={{ transform: [{ rotate: `${turned}deg` }] }}
              />
            ),
          }}
        />
      ))}
    </Tab.Navigator>
  )
}

/** The title of a tab, or an empty text when there is no such tab. */
export const titleIn = (tabs: Readonly<Record<string, TabRow>>) => (routeName: string) => {
  const tab = Object.hasOwn(tabs, routeName) ? tabs[routeName] : undefined
  return tab ? translate(tab.title) : ""
}
