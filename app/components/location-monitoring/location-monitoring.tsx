import { observer } from "mobx-react-lite"
import { useEffect } from "react"
import { AppState } from "react-native"
import { useStores } from "../../models"

/** Checks again whether positions can be trusted, whenever that may have changed. */
export const LocationMonitoring = observer(function LocationMonitoring() {
  const { mapStore, networkInfoStore, preferencesStore, representativeStore } = useStores()
  const { isConnected } = networkInfoStore
  const requiredPermission = representativeStore.repData.settings?.location_permission

  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      // A complaint that was fixed in the phone's settings has to disappear, also before the sign-in.
      const isComplaining = mapStore.locationServices !== "LOCATION_ON"
      if (state === "active" && (preferencesStore.isLogin || isComplaining))
        void preferencesStore.punksHandler()
    })
    return () => subscription.remove()
  }, [mapStore, preferencesStore])

  // biome-ignore lint/correctness/useExhaustiveDependencies: what the company requires can change too.
  useEffect(() => {
    if (isConnected) void preferencesStore.punksHandler()
  }, [isConnected, requiredPermission, preferencesStore])

  return null
})
