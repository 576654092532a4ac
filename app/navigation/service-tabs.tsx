import { type TabRow, Tabs, titleIn } from "./tabs"

export const maintenanceTabs = {
  workOrdersScreen: { title: "workOrders.workOrders", icon: "toolbox", iconType: "MaterialCommunityIcons" },
  workRequestsScreen: { title: "workRequests.requests", icon: "add-task", iconType: "MaterialIcons" },
} as const satisfies Record<string, TabRow>

const tabs = {
  workOrdersScreen: maintenanceTabs.workOrdersScreen,
  assetsScreen: {
    title: "assets.assets",
    icon: "source-fork",
    iconType: "MaterialCommunityIcons",
    turned: 180,
  },
  locationsScreen: { title: "locationsTab.locations", icon: "location-sharp", iconType: "Ionicons" },
  workRequestsScreen: maintenanceTabs.workRequestsScreen,
} satisfies Record<string, TabRow>

export const getServiceTabName = titleIn(tabs)

export const ServiceTabs = () => <Tabs tabs={tabs} />
