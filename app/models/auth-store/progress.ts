import { types } from "mobx-state-tree"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"

const loginStatus = types.enumeration("LoginStatus", [
  "connect",
  "login",
  "syncing",
  "update",
  "done",
  "hideModal",
  "idle",
])
export type LoginStatus = typeof loginStatus.Type

const loginStep = types.enumeration("LoginStep", [
  "idle",
  "validating",
  "clients",
  "rep",
  "tags",
  "specialities",
  "sales",
  "retailExecution",
  "products",
  "mslProducts",
  "measureUnits",
  "taxes",
  "pricelist",
  "priceListItems",
  "inventories",
  "warehouses",
  "services",
  "customFields",
  "itemStatus",
  "assetTypes",
  "clientContacts",
  "clientLocations",
  "assets",
  "assetUnits",
  "workOrderCategories",
  "workOrders",
  "workOrderRequests",
  "plans",
  "preparedAccount",
  "done",
])
export type LoginStep = typeof loginStep.Type

/** The progress of a sign-in. Every pull reports here, but only a sign-in shows it. */
export const SignInProgress = storeModel("SignInProgress")
  .props({
    loginStatus: types.optional(loginStatus, "idle"),
    loginStepsMessage: types.optional(loginStep, "idle"),
    /** Why the last sign-in failed. */
    error: "",
    /** How far the current step is, in per cent. */
    progress: 0,
    /** The same as a count, such as "300/1250". */
    progressCount: "",
  })
  .views((self) => ({
    get isError() {
      return self.status === "error"
    },
  }))
  .actions((self) => ({
    ...setters(self, {
      setLoginStatus: "loginStatus",
      setLoginMessagesStatus: "loginStepsMessage",
      thowAnError: "error",
      updateProgress: "progress",
      updateProgressCount: "progressCount",
    }),
    resetState() {
      self.status = "idle"
    },
    updateUi(total: number, done: number) {
      self.progress = total ? Math.round((100 * done) / total) : 0
      self.progressCount = `${done}/${total}`
    },
  }))
