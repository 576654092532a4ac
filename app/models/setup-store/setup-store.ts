import { plannedStore } from "../store-model"

export const SetupStoreModel = plannedStore("SetupStore", "getAllClients").actions(() => ({
  setupChatUser() {},
}))
