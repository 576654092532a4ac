import * as Location from "expo-location"
import { defineTask } from "expo-task-manager"
import { AppState } from "react-native"
import { translate } from "../../i18n"
import { showAlert } from "../alert"
import { reportError } from "../crash-reporter"
import { phoneSettings, positionSource } from "../phone-settings"
import { openSqlDatabase } from "../sql"
import { createLocation } from "./service"
import type { Fix, LocationSource, ProviderState, TrackingProfile } from "./types"

const task = "location"
const labelPlaceholder = /\{backgroundPermissionOptionLabel\}/g

/** The package's "High" is accurate to some ten metres, which is the medium level here. */
const accuracies = {
  high: Location.Accuracy.Highest,
  medium: Location.Accuracy.High,
  low: Location.Accuracy.Balanced,
}

const fixesOf = async (locations: readonly Location.LocationObject[]): Promise<Fix[]> => {
  // Android marks each simulated position; an iPhone tells only whether its current source is simulated.
  const isMadeUp = await positionSource?.isSimulated().catch(() => false)
  return locations.map(({ coords, timestamp, mocked = isMadeUp }) => ({
    coords: {
      latitude: coords.latitude,
      longitude: coords.longitude,
      accuracy: coords.accuracy ?? 0,
      altitude: coords.altitude,
      heading: coords.heading,
      speed: coords.speed,
    },
    timestamp,
    ...(mocked && { mock: true }),
  }))
}

const providerState = async (): Promise<ProviderState> => {
  const [services, whileInUse, always] = await Promise.all([
    Location.getProviderStatusAsync(),
    Location.getForegroundPermissionsAsync(),
    Location.getBackgroundPermissionsAsync(),
  ])
  const enabled = services.locationServicesEnabled
  const isReduced = whileInUse.android?.accuracy === "coarse" || whileInUse.ios?.accuracy === "reduced"
  return {
    enabled,
    // iOS doesn't tell its providers apart.
    gps: services.gpsAvailable ?? enabled,
    network: services.networkAvailable ?? enabled,
    status: always.granted ? 3 : whileInUse.granted ? 4 : whileInUse.status === "denied" ? 2 : 0,
    accuracyAuthorization: isReduced ? 1 : 0,
  }
}

const explained = async ({ title, message, positiveAction, negativeAction, usualLabel }: Rationale) => {
  const label = (await phoneSettings?.backgroundLocationLabel()) ?? usualLabel
  const [heading, text, accept] = [title, message, positiveAction].map((part) =>
    part.replace(labelPlaceholder, label),
  )
  return new Promise<boolean>((resolve) => {
    showAlert(heading ?? "", text, [
      { text: negativeAction, style: "cancel", onPress: () => resolve(false) },
      { text: accept, onPress: () => resolve(true) },
    ])
  })
}
type Rationale = NonNullable<TrackingProfile["rationale"]>

/** Tells the representative if the phone has no position services, since no position would ever come. */
const canBeLocated = async () => {
  if ((await phoneSettings?.hasPositionServices()) !== false) return true
  showAlert("", translate("backgroundLocation.noServices"), [{ text: translate("common.ok") }])
  return false
}

const askPermission: LocationSource["askPermission"] = async ({ permission, rationale }) => {
  if (!(await canBeLocated())) return false
  if (!(await Location.requestForegroundPermissionsAsync()).granted) return false
  if (permission === "Always" && !(await Location.getBackgroundPermissionsAsync()).granted) {
    // Recording works without "Always" too, as long as it began while the application was open.
    if (!rationale || (await explained(rationale))) await Location.requestBackgroundPermissionsAsync()
  }
  return true
}

/** The options of the current recording, as text, and whether it was started with Android's notification. */
let recorded = ""
let isShown = false
let latestProfile: TrackingProfile | undefined

const isLeft = () => AppState.currentState === "background"

const applyProfile = async () => {
  const profile = latestProfile
  if (!profile) return
  const { accuracy, interval, distanceFilter, notification } = profile
  const isHidden = isLeft()
  // In the background, only the "Always" permission allows new options. Without it, a low accuracy could not
  // be raised again, so it isn't set at all.
  if (isHidden || accuracy === "low") {
    const { granted } = await Location.getBackgroundPermissionsAsync()
    if (!granted) return
  }
  // With satellites only, low accuracy gives no positions, and the phone wouldn't notice that it moves.
  const hasSatellitesOnly =
    accuracy === "low" && (await Location.getProviderStatusAsync()).networkAvailable === false
  // Meanwhile there may be a newer profile, the recording may have been stopped, or the application opened or
  // left. Each of these has its own call, which this older one must not undo.
  if (profile !== latestProfile || isHidden !== isLeft()) return
  const options: Location.LocationTaskOptions = {
    accuracy: accuracies[hasSatellitesOnly ? "medium" : accuracy],
    timeInterval: interval,
    // With 0, positions also come while the phone doesn't move, which shows that it is at rest.
    distanceInterval: accuracy === "low" ? distanceFilter : 0,
    // In the background, positions are delivered in batches. Android limits how often it wakes a hidden
    // application, and then holds positions back for many minutes.
    deferredUpdatesInterval: 60_000,
    // Otherwise an iPhone pauses during a long visit, and doesn't resume by itself.
    pausesUpdatesAutomatically: false,
    // Without the location sign in the status bar, iOS suspends a hidden application that asks for a minimum
    // distance, as it does at rest.
    showsBackgroundLocationIndicator: true,
  }
  // Most new profiles change only the data that is sent with the positions: the recording can go on.
  if (JSON.stringify(options) === recorded && (isShown || isHidden)) return
  const foregroundService = {
    notificationTitle: notification.title,
    notificationBody: notification.body,
    killServiceOnDestroy: false,
  }
  // Android refuses `foregroundService` from a hidden application. The running service goes on without it.
  await Location.startLocationUpdatesAsync(task, isHidden ? options : { ...options, foregroundService })
  recorded = JSON.stringify(options)
  isShown = !isHidden
}
const catchUp = () => applyProfile().catch((error) => reportError("recording positions", error))

AppState.addEventListener("change", catchUp)
phoneSettings?.addListener("locationProvidersChanged", () => {
  // A recording that began while location was switched off never gets positions: it has to be started again.
  recorded = ""
  void catchUp()
})

const source: LocationSource = {
  isHidden: () => AppState.currentState !== "active",

  watch({ accuracy, interval, distanceFilter }, onFix, onError) {
    const options = {
      accuracy: accuracies[accuracy],
      timeInterval: interval,
      distanceInterval: distanceFilter,
      // If the representative refuses that dialog, it opens again at once and the request fails, although the
      // satellites would give a position.
      mayShowUserSettingsDialog: false,
    }
    const failed = (error: unknown) => onError(error instanceof Error ? error : new Error(`${error}`))
    const watching = Location.watchPositionAsync(
      options,
      (location) => void fixesOf([location]).then((fixes) => fixes.forEach(onFix)),
      failed,
    )
    watching.catch(failed)
    return () =>
      void watching.then(
        ({ remove }) => remove(),
        () => {},
      )
  },

  providerState,
  onProviderChange(listener) {
    const subscriptions = [
      phoneSettings?.addListener("locationProvidersChanged", listener),
      // Permissions change in the system's settings: check them when the application is opened again.
      AppState.addEventListener("change", (state) => {
        if (state === "active") listener()
      }),
    ]
    return () => {
      for (const subscription of subscriptions) subscription?.remove()
    }
  },
  askPermission,

  async record(profile) {
    latestProfile = profile
    await applyProfile()
  },
  async stopRecording() {
    latestProfile = undefined
    recorded = ""
    if (await Location.hasStartedLocationUpdatesAsync(task)) await Location.stopLocationUpdatesAsync(task)
  },
  // An iPhone drops a permission that was given once, but keeps the task. Without this check, the
  // representative would not be asked again.
  isRecording: async () =>
    (await Location.hasStartedLocationUpdatesAsync(task)) &&
    (await Location.getForegroundPermissionsAsync()).granted,
}

export const location = createLocation(source, () => openSqlDatabase("location"))

// Not in a component: the phone may start the closed application only to run this task.
defineTask<{ locations: Location.LocationObject[] }>(task, async ({ data, error }) => {
  if (error) return reportError("recording positions", new Error(error.message))
  await fixesOf(data.locations)
    .then(location.receive)
    .catch((failure) => reportError("storing positions", failure))
})
