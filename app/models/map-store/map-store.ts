import { OtherHelper } from "../../helpers/other-helper"
import { PlansHelper } from "../../helpers/plans-helper"
import { VisitHelper } from "../../helpers/visit-helper"
import { reportError } from "../../platform/crash-reporter"
import { clientSelection } from "./client-selection"
import { locationEvents } from "./location-events"
import { MapState } from "./map-state"
import { nearBy } from "./near-by"
import { workingDay } from "./working-day"

/** What hangs on places: the phone's own, and that of the client with whom the representative works. */
export const MapStoreModel = MapState.actions(clientSelection)
  .actions(nearBy)
  .actions(locationEvents)
  .actions(workingDay)
  .actions((self) => ({
    /** Answers the stored mark that the representative has been led through the first steps. */
    keepSetup: () => OtherHelper.setSetupStatus(true),

    async afterCreate() {
      try {
        self.updateSetup(await OtherHelper.getSetupStatus())
        self.updateShowNearByClients(await new PlansHelper().getNearBy())
        self.myHeadlessTask()
        if (!(await new VisitHelper().getCurrentVisitAsPureObject())) return
        // The visit's geofence has its radius from them, and nobody has loaded them yet.
        await self.rootStore.settingsStore.getAndUpdateSettings().catch(() => {})
        await self._updateSelectedClient()
      } catch (error) {
        reportError("starting the map store", error)
      }
    },
  }))
