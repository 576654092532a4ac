import { HomeButton, headerTitleStyle } from "../components/header-controls"
import { type TabRow, Tabs, titleIn } from "./tabs"

const header = { headerTitleAlign: "center", headerLeft: () => <HomeButton /> } as const

export const maintenanceTabs = {
  workOrdersScreen: {
    title: "workOrders.workOrders",
    icon: "toolbox",
    iconType: "MaterialCommunityIcons",
    // At the start, because a centred title has no room beside more than two actions.
    header: { ...header, headerTitleAlign: "left", headerTitleStyle: { ...headerTitleStyle, fontSize: 18 } },
  },
  workRequestsScreen: {
    title: "workRequests.requests",
    icon: "add-task",
    iconType: "MaterialIcons",
    headerTx: "workRequests.title",
    header,
  },
} as const satisfies Record<string, TabRow>

const tabs = {
  workOrdersScreen: maintenanceTabs.workOrdersScreen,
  assetsScreen: {
    title: "assets.assets",
    icon: "source-fork",
    iconType: "MaterialCommunityIcons",
    turned: 180,
    header,
  },
  locationsScreen: {
    title: "locationsTab.locations",
    icon: "location-sharp",
    iconType: "Ionicons",
    header,
  },
  workRequestsScreen: maintenanceTabs.workRequestsScreen,
} satisfies Record<string, TabRow>

export const getServiceTabName = titleIn(tabs)

export const ServiceTabs = () => <Tabs tabs={tabs} />
