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

/** "High" of the package means some ten metres, which is the medium level here. */
const accuracies = {
  high: Location.Accuracy.Highest,
  medium: Location.Accuracy.High,
  low: Location.Accuracy.Balanced,
}

const fixesOf = async (locations: readonly Location.LocationObject[]): Promise<Fix[]> => {
  // An Android phone tells it of each position, an iPhone only of where it gets them at the moment.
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

/** Nobody should wait for positions that never come without knowing why. */
const canBeLocated = async () => {
  if ((await phoneSettings?.hasPositionServices()) !== false) return true
  showAlert("", translate("backgroundLocation.noServices"), [{ text: translate("common.ok") }])
  return false
}

const askPermission: LocationSource["askPermission"] = async ({ permission, rationale }) => {
  if (!(await canBeLocated())) return false
  if (!(await Location.requestForegroundPermissionsAsync()).granted) return false
  if (permission === "Always" && !(await Location.getBackgroundPermissionsAsync()).granted) {
    // Recording works without it too, as long as it began while the application was open.
    if (!rationale || (await explained(rationale))) await Location.requestBackgroundPermissionsAsync()
  }
  return true
}

/** The options that hold, as text, and whether they came with what Android shows. */
let recorded = ""
let isShown = false
let latestProfile: TrackingProfile | undefined

const isLeft = () => AppState.currentState === "background"

const applyProfile = async () => {
  const profile = latestProfile
  if (!profile) return
  const { accuracy, interval, distanceFilter, notification } = profile
  const isHidden = isLeft()
  // Only who may always know the position may change the pace while hidden, and so go back from a low one.
  if (isHidden || accuracy === "low") {
    const { granted } = await Location.getBackgroundPermissionsAsync()
    if (!granted) return
  }
  // Some people have switched off all but the satellites: without these, a phone at rest would never notice that it moves.
  const hasSatellitesOnly =
    accuracy === "low" && (await Location.getProviderStatusAsync()).networkAvailable === false
  // While the phone answered, another profile came, none is wanted any more, or the application was opened or left, which has
  // had its own turn: an old one must not take its place.
  if (profile !== latestProfile || isHidden !== isLeft()) return
  const options: Location.LocationTaskOptions = {
    accuracy: accuracies[hasSatellitesOnly ? "medium" : accuracy],
    timeInterval: interval,
    // Only positions that come although nothing moves tell that the phone lies still.
    distanceInterval: accuracy === "low" ? distanceFilter : 0,
    // While nobody looks, the application need not wake for each position. Android allows only so much of that, and holds
    // positions back for many minutes once it is used up.
    deferredUpdatesInterval: 60_000,
    // On a long visit an iPhone would pause, and not go on by itself.
    pausesUpdatesAutomatically: false,
    // Without the location sign in the status bar, iOS suspends a hidden application that wants to hear only of clear steps, as it does at rest.
    showsBackgroundLocationIndicator: true,
  }
  // Most new profiles change only what goes with the positions.
  if (JSON.stringify(options) === recorded && (isShown || isHidden)) return
  const foregroundService = {
    notificationTitle: notification.title,
    notificationBody: notification.body,
    killServiceOnDestroy: false,
  }
  // Android refuses a hidden application that names its service again; the one that runs goes on by itself.
  await Location.startLocationUpdatesAsync(task, isHidden ? options : { ...options, foregroundService })
  recorded = JSON.stringify(options)
  isShown = !isHidden
}
const catchUp = () => applyProfile().catch((error) => reportError("recording positions", error))

AppState.addEventListener("change", catchUp)
phoneSettings?.addListener("locationProvidersChanged", () => {
  // A recording that began while the location was switched off gets no positions later either: it has to begin anew.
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
      // Refused, that dialog would come back at once and fail the request, although the satellites would answer.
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
      // Permissions change in the system's settings, from where the person comes back.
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
  // An iPhone forgets a permission that was given once, and keeps the task: nobody would be asked again.
  isRecording: async () =>
    (await Location.hasStartedLocationUpdatesAsync(task)) &&
    (await Location.getForegroundPermissionsAsync()).granted,
}

export const location = createLocation(source, () => openSqlDatabase("location"))

// Here and not in a component: a closed application is started for this alone.
defineTask<{ locations: Location.LocationObject[] }>(task, async ({ data, error }) => {
  if (error) return reportError("recording positions", new Error(error.message))
  await fixesOf(data.locations)
    .then(location.receive)
    .catch((failure) => reportError("storing positions", failure))
})
