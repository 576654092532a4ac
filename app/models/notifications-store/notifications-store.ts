import { types } from "mobx-state-tree"
import { NotificationsCenterHelper } from "../../helpers/notifications-center-helper"
import { VisitHelper } from "../../helpers/visit-helper"
import { isUnanswered } from "../../services/api/problem"
import { showFailure } from "../../utils/toast"
import { withEnvironment } from "../extensions/with-environment"
import { type Reload, reloadSelectedClient, setupBasketAgain, setupBasketOfClient } from "./reloads"

const reloadProducts: Reload = async (stores) => {
  const isComplete = await stores.productsStore.getAndSaveProducts()
  await setupBasketAgain(stores)
  return isComplete
}

/** What to fetch for each command, and what to refresh that doesn't follow the records by itself. */
const reloads: Readonly<Record<string, Reload>> = {
  async "update-clients"(stores) {
    const { visitStore } = stores
    await reloadSelectedClient(stores)
    if (Object.keys(visitStore.currentVisitData).length) {
      // The back office may have deleted the client during the visit.
      await new VisitHelper().checkIfCurrentVisitClientDeletedAndReact(visitStore.environment.api)
      await visitStore.getVisitFromRealm()
    }
  },

  "bulk-update-clients": ({ setupStore }) => setupStore.getAllClients(true),

  async "update-rep"(stores) {
    const { representativeStore, salesStore } = stores
    await representativeStore.getAndUpdateCurrentRepData()
    // With another van or another list of products, the baskets lose the products that it doesn't have.
    if (await salesStore.lacks("inventories")) {
      await salesStore.getAndUpdateAllMainWareHouses({})
      await salesStore.getAndUpdateAllVurodEziInventory({})
      await setupBasketOfClient(stores)
    }
    if (await salesStore.lacks("mslProducts")) {
      await salesStore.getAndUpdateAllMslSalesProducts()
      await setupBasketOfClient(stores)
    }
  },

  // The new settings can change whether the phone or the back office prices the baskets.
  async "update-settings"(stores) {
    await stores.settingsStore.getAndUpdateSettings()
    await setupBasketAgain(stores)
  },
  "update-products": reloadProducts,
  "update-measureunitFamilies": reloadProducts,
  "update-categories": reloadProducts,

  async "update-salesmsl"(stores) {
    await stores.salesStore.getAndUpdateAllMslSalesProducts()
    await setupBasketAgain(stores)
  },
  async "update-measureunits"({ salesStore }) {
    await salesStore.getAndUpdateAllSalesMeasureUnit()
    await salesStore.getMeasureUnits()
  },
  async "update-taxes"(stores) {
    await stores.salesStore.getAndUpdateAllSalesTaxes()
    await setupBasketAgain(stores)
  },
  "update-warehouses": ({ salesStore }) => salesStore.getAndUpdateAllMainWareHouses(),
  async "update-inventory"(stores) {
    await stores.salesStore.getAndUpdateAllVurodEziInventory()
    await setupBasketAgain(stores)
  },
  "update-pricelists": ({ salesStore }) => salesStore.getAndUpdateAllPricesList(),
  async "update-pricelistItems"(stores) {
    await stores.salesStore.getAndUpdateAllPricesListItems()
    await setupBasketOfClient(stores)
  },

  "update-workorders": ({ serviceStore }) => serviceStore.refreshWorkOrders(),
  "update-commentsThread": ({ serviceStore }) => serviceStore.getAndSaveCommentThreads(),
}

/** Refreshes what the back office reports as changed. */
export const NotificationsStoreModel = types
  .model("NotificationsStore", { notifications: types.frozen<readonly unknown[]>([]) })
  .extend(withEnvironment)
  .actions((self) => {
    let running = 0
    return {
      updateNotifications(notifications: readonly unknown[]) {
        self.notifications = notifications
      },

      /** Reloads what a command is about, and answers whether all of it came. */
      async backgroundTasksHandler(command: string, isAgain = false) {
        const { salesStore } = self.rootStore
        let isDone = true
        running++
        salesStore.setIsSyncing(true)
        try {
          if (Object.hasOwn(reloads, command)) isDone = (await reloads[command]?.(self.rootStore)) !== false
        } catch (error) {
          isDone = false
          // This runs in the background: a message about the network would look like a failure of what the
          // representative is doing.
          if (!isUnanswered(error) && !isAgain) showFailure(error)
        }
        // The catalogue is drawn again when this changes: wait for the last of several commands.
        if (--running === 0) salesStore.setIsSyncing(false)
        return isDone
      },
    }
  })
  .actions((self) => ({
    /** Until the sign-out. */
    listenToNotifications() {
      try {
        NotificationsCenterHelper.listenToNotificationsChanges(self.backgroundTasksHandler)
      } catch (error) {
        showFailure(error)
      }
    },
  }))
