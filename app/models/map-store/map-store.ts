import { OtherHelper } from "../../helpers/other-helper"
import { PlansHelper } from "../../helpers/plans-helper"
import { VisitHelper } from "../../helpers/visit-helper"
import { reportError } from "../../platform/crash-reporter"
import { clientSelection } from "./client-selection"
import { locationEvents } from "./location-events"
import { MapState } from "./map-state"
import { nearBy } from "./near-by"
import { workingDay } from "./working-day"

/** Everything that depends on the position of the phone, or of the selected client. */
export const MapStoreModel = MapState.actions(clientSelection)
  .actions(nearBy)
  .actions(locationEvents)
  .actions(workingDay)
  .actions((self) => ({
    /** Stores that the representative has been through the setup screen, and answers the stored value. */
    keepSetup: () => OtherHelper.setSetupStatus(true),

    async afterCreate() {
      try {
        self.updateSetup(await OtherHelper.getSetupStatus())
        self.updateShowNearByClients(await new PlansHelper().getNearBy())
        self.myHeadlessTask()
        if (!(await new VisitHelper().getCurrentVisitAsPureObject())) return
        // The radius of the visit's geofence comes from the settings, which aren't loaded yet.
        await self.rootStore.settingsStore.getAndUpdateSettings().catch(() => {})
        await self._updateSelectedClient()
      } catch (error) {
        reportError("starting the map store", error)
      }
    },
  }))
