import { types } from "mobx-state-tree"
import { reportError } from "../../platform/crash-reporter"
import { location } from "../../platform/location"
import { isTimeAutomatic } from "../../utils/location"
import { setters } from "../extensions/setters"
import { withEnvironment } from "../extensions/with-environment"
import { locationState } from "./location-state"

const freshPosition = { timeoutSeconds: 20, maximumAgeMs: 0, desiredAccuracyMeters: 20, samples: 1 }

const role = types.enumeration("Role", ["user", "admin"])

export const PreferencesStoreModel = types
  .model("PreferencesStore", {
    userRole: types.optional(role, "user"),
    /** A representative is signed in. */
    isLogin: false,
    isDeviceHasNotch: false,
    isTablet: false,
  })
  .extend(withEnvironment)
  .actions((self) => ({
    ...setters(self, {
      updateUserRole: "userRole",
      updateIsLogin: "isLogin",
      updateIsDeviceHasANotch: "isDeviceHasNotch",
      updateIsTablet: "isTablet",
    }),

    /** Finds out whether positions can be trusted, and reports it. A check that fails leaves the last result. */
    async punksHandler() {
      try {
        const { authStore, mapStore, representativeStore } = self.rootStore
        // The company's rule is only for representatives.
        const required = authStore.isLogin
          ? representativeStore.repData.settings?.location_permission
          : "while_using"
        const state = locationState(
          await location.getProviderState(),
          required === "while_using" ? required : "always_allow",
          await isTimeAutomatic(),
        )
        // Only a new position shows whether positions are mocked. Don't wait for it: indoors there may be none.
        if (state === "LOCATION_ON") location.getCurrentPosition(freshPosition).catch(() => {})
        await mapStore.sendLocationServicesStateEvent(state)
      } catch (error) {
        reportError("checking the location service", error)
      }
    },
  }))
