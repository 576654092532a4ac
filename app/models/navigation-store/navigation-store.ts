import { types } from "mobx-state-tree"

export const NavigationStoreModel = types
  .model("NavigationStore", {})
  .actions(() => ({ navigateTo(_routeName: string) {} }))
