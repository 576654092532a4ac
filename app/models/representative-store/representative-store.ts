import { types } from "mobx-state-tree"
import type { User } from "../../services/api/models"
import { plannedStore } from "../store-model"

export const RepresentativeStoreModel = plannedStore(
  "RepresentativeStore",
  "getAndUpdateCurrentRepData",
  "getCurrentData",
).props({ repData: types.frozen<Partial<User>>({}) })
