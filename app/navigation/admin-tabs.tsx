import { observer } from "mobx-react-lite"
import { HeaderIconBtn } from "../components/header-controls"
import { translate } from "../i18n"
import { type RootStore, useStores } from "../models"
import { signOutWithWarning } from "../models/sign-out"
import { maintenanceTabs } from "./service-tabs"
import { DashboardWebViewStack, RepReportsScreenStack } from "./small-stacks"
import { type TabRow, Tabs, titleIn } from "./tabs"

const tabs = {
  dashboards: {
    title: "admin.dashboards",
    icon: "monitor-dashboard",
    iconType: "MaterialCommunityIcons",
    shows: DashboardWebViewStack,
  },
  reports: {
    title: "admin.reports",
    icon: "newspaper-outline",
    iconType: "Ionicons",
    shows: RepReportsScreenStack,
  },
} satisfies Record<string, TabRow>

const tabsWithMaintenance = {
  ...tabs,
  workOrdersScreen: maintenanceTabs.workOrdersScreen,
  workRequestsScreen: { ...maintenanceTabs.workRequestsScreen, title: "admin.requests" },
} satisfies Record<string, TabRow>

export const getAdminTabName = titleIn(tabsWithMaintenance)

const askToSignOut = (stores: RootStore) =>
  signOutWithWarning(stores, { titleTx: "admin.logoutAlert", yesTx: "admin.logout", noTx: "common.cancel" })

export const AdminTabTabs = observer(function AdminTabTabs() {
  const stores = useStores()
  return (
    <Tabs
      tabs={stores.authStore.modules.includes("CMMS") ? tabsWithMaintenance : tabs}
      options={{
        headerLeft: () =>
          HeaderIconBtn(
            () => askToSignOut(stores),
            "power-off",
            "FontAwesome",
            "LEFT",
            { fontSize: 20 },
            translate("admin.logout"),
          ),
      }}
    />
  )
})
