import { types } from "mobx-state-tree"
import type { RecordOf } from "../../database/engine/types"
import { plannedStore } from "../store-model"

/** Whether positions can be trusted, and if not, why. */
export type LocationState =
  | "LOCATION_ON"
  | "LOCATION_OFF"
  | "INAPPUSE"
  | "PERMISSION"
  | "PRECISE_LOCATION"
  | "TIME_MANIPULATION"
  | "MOCKED"
  | "HIGH_ACCURACY"

export const MapStoreModel = plannedStore("MapStore", "updateSelectedClient")
  .props({
    setup: true,
    locationServices: types.frozen<LocationState>("LOCATION_ON"),
    selectedClient: types.frozen<Partial<RecordOf<"Client">> | null>(null),
    visitStatus: "",
  })
  .actions((self) => ({
    async sendLocationServicesStateEvent(state: LocationState) {
      self.locationServices = state
    },
    updateVisitStatus(status: string) {
      self.visitStatus = status
    },
  }))
