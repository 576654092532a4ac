import { createDrawerNavigator } from "@react-navigation/drawer"
import { observer } from "mobx-react-lite"
import type { ComponentType } from "react"
import { StyleSheet, View } from "react-native"
import { Icon, type IconType } from "../components/icon"
import { Text } from "../components/text"
import { type TxKey, translate } from "../i18n"
import { useStores } from "../models"
import { color, typography } from "../theme"
import { CustomDrawerContent } from "./drawer-content"
import { onlyWhileOpen, shownAtOnce } from "./layouts"
import { screen } from "./screens"
import {
  CalendarScreenStack,
  DashboardWebViewStack,
  RepReportsScreenStack,
  SalesScreenStack,
  UnsyncedScreenStack,
} from "./small-stacks"

type Entry = { title: TxKey; icon: string; iconType: IconType; shows: () => ComponentType }

const entries: Entry[] = [
  { title: "appDrawer.home", icon: "home", iconType: "Ionicons", shows: screen("homeScreen") },
  {
    title: "appDrawer.timeline",
    icon: "timeline",
    iconType: "MaterialIcons",
    shows: screen("timelineScreen"),
  },
  {
    title: "appDrawer.calendar",
    icon: "calendar-outline",
    iconType: "Ionicons",
    shows: () => CalendarScreenStack,
  },
  {
    title: "appDrawer.reports",
    icon: "information-circle-outline",
    iconType: "Ionicons",
    shows: () => RepReportsScreenStack,
  },
  {
    title: "appDrawer.dashboards",
    icon: "monitor-dashboard",
    iconType: "MaterialCommunityIcons",
    shows: () => DashboardWebViewStack,
  },
  { title: "appDrawer.sales", icon: "md-cash-outline", iconType: "Ionicons", shows: () => SalesScreenStack },
  {
    title: "appDrawer.unsyncedRequests",
    icon: "sync",
    iconType: "Ionicons",
    shows: () => UnsyncedScreenStack,
  },
]

/** Reached from the drawer's head and foot, not from its list. */
const hiddenEntries = ["settingsScreen", "profileScreen"] as const

/** Routes are named by their translated titles: after a change of the language, the old names are unknown. */
export const isEntry = (routeName: string) => entries.some(({ title }) => translate(title) === routeName)

/** The hardware back button leaves the application only from Home. */
export const canExit = (routeName: string) => routeName === translate("appDrawer.home")

const Drawer = createDrawerNavigator()

export const RepresentativeDrawer = () => (
  <Drawer.Navigator
    drawerContent={(props) => <CustomDrawerContent {...props} />}
    screenOptions={{
      headerShown: false,
      drawerAllowFontScaling: false,
      overlayAccessibilityLabel: translate("common.close"),
      drawerActiveTintColor: color.palette.MainGray,
      drawerLabelStyle: styles.label,
    }}
  >
    {entries.map(({ title, icon, iconType, shows }) => (
      <Drawer.Screen
        key={title}
        name={translate(title)}
        getComponent={shows}
        layout={title === "appDrawer.home" ? shownAtOnce : onlyWhileOpen}
        options={{
          // Home is always mounted, because it does work for the whole day. Its screen turns on the swipe
          // that opens the menu, once the working day has started.
          ...(title === "appDrawer.home" && { lazy: false, swipeEnabled: false }),
          drawerIcon: ({ color: tint, size }) => (
            <Icon type={iconType} name={icon} size={size} color={tint} />
          ),
          drawerLabel:
            title === "appDrawer.unsyncedRequests"
              ? ({ color: tint }) => <UnsyncedLabel color={tint} />
              : undefined,
        }}
      />
    ))}
    {hiddenEntries.map((name) => (
      <Drawer.Screen
        key={name}
        name={name}
        getComponent={screen(name)}
        layout={onlyWhileOpen}
        options={{ drawerItemStyle: { display: "none" } }}
      />
    ))}
  </Drawer.Navigator>
)

const UnsyncedLabel = observer(function UnsyncedLabel({ color: tint }: { color: string }) {
  const { countOfUnsyncedRequests } = useStores().synchronizationStore
  return (
    <View style={styles.row}>
      <Text tx="appDrawer.unsyncedRequests" style={[styles.label, { color: tint }]} />
      {countOfUnsyncedRequests > 0 && (
        <View style={styles.badge}>
          <Text style={styles.count} numberOfLines={1} adjustsFontSizeToFit>
            {countOfUnsyncedRequests}
          </Text>
        </View>
      )}
    </View>
  )
})

const styles = StyleSheet.create({
  label: { fontFamily: typography.primary, fontSize: 14 },
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  badge: {
    alignItems: "center",
    justifyContent: "center",
    width: 25,
    height: 25,
    borderRadius: 12.5,
    backgroundColor: color.danger,
  },
  count: { fontSize: 12, color: color.primaryWhite, textAlign: "center" },
})
