import { randomUUID } from "expo-crypto"
import { isRecent } from "../../utils/recent"
import { reportError } from "../crash-reporter"
import type { SqlDatabase } from "../sql/types"
import { distanceInMeters } from "./distance"
import type {
  Coordinates,
  Fix,
  Geofence,
  LocationEvents,
  LocationSource,
  Pace,
  Position,
  PositionRequest,
  TrackingProfile,
} from "./types"
import { WaitingPositions } from "./waiting-positions"

/** A device that stands still seems to wander about; only a clear step counts as way. */
const shortestStepMeters = 20
/** A device that stays within so many metres for so long lies still. */
const restingPlace = { radiusMeters: 25, afterMs: 60_000 }
/** Enough to notice that it moves again, and it costs next to nothing. */
const resting: Pace = { accuracy: "low", distanceFilter: restingPlace.radiusMeters, interval: 60_000 }
/** A rougher position doesn't tell that the device has left its place. */
const roughMeters = 100
/** Metres a second. Whoever would have been faster wasn't there: indoors, a phone takes itself for somewhere else now and then. */
const fastest = 70
/** So long it has to stay by such a place before that counts. Later, a phone that lies still tells nothing more. */
const leapMs = 60_000
/** After so long without a position, as out of a rest, no speed tells a leap. */
const silenceMs = 30_000
/**
 * How long the satellites may take to be found again after a rest. Until then the positions are rougher than they need be, and
 * a rough one can end a visit: only good ones count.
 */
const wakingMs = 30_000
const goodMeters = 50
/** A position that is so much older than what is known was held back by the phone: the device is elsewhere by now. */
const lateMs = 60_000
/** How long a better sample is waited for once there is one. */
const patienceMs = 3_000

type Listeners = { [Name in keyof LocationEvents]: Set<(event: LocationEvents[Name]) => void> }

/** What has to outlive the application. */
type Kept = {
  profile?: TrackingProfile
  odometer?: number
  /** Whose way the odometer counts. */
  driver?: string
  /** Where the odometer was last moved on. */
  milestone?: Coordinates
  /**
   * `leaptAt`: when somebody seemed to leave it faster than anybody can. `isUntold`: that he isn't where `isInside` says, which
   * nobody has heard yet.
   */
  geofence?: Geofence & { isInside: boolean; leaptAt?: number; isUntold?: boolean }
  /** Where the device has been since a time, whether it lies still there, and when it last stopped doing so. */
  place?: Coordinates & { since: number; isResting?: boolean; wokenAt?: number }
}

/** How far from a position the device may be. Every third one is further off than it says, which is a long way for a rough one. */
export const doubtOf = (accuracy: number) => (accuracy > roughMeters ? 3 * accuracy : accuracy)

const isLeap = (from: Fix, { coords, timestamp }: Fix) => {
  // Positions that come together tell no speed.
  const seconds = Math.abs(timestamp - from.timestamp) / 1000
  return seconds > 0.5 && distanceInMeters(from.coords, coords) - coords.accuracy > fastest * seconds
}

/**
 * Position, tracking and the client's geofence, the same on a phone and in a browser. The source brings the fixes.
 * While the application is closed, a phone runs this alone: it records and uploads, and nobody listens.
 */
export const createLocation = (source: LocationSource, openDatabase: () => Promise<SqlDatabase>) => {
  const listeners: Listeners = {
    position: new Set(),
    providerChange: new Set(),
    http: new Set(),
    geofence: new Set(),
  }
  const tell = <Name extends keyof LocationEvents>(name: Name, event: LocationEvents[Name]) => {
    for (const listener of listeners[name]) listener(event)
  }

  let provider = ""
  const checkProvider = async () => {
    const state = await source.providerState()
    if (JSON.stringify(state) !== provider) tell("providerChange", state)
    provider = JSON.stringify(state)
  }
  source.onProviderChange(() => {
    checkProvider().catch((error) => reportError("asking for the state of the location service", error))
  })

  let latest: Fix | undefined
  let seemsToHaveLeft = () => false
  let opening: ReturnType<typeof open> | undefined
  const memory = () => {
    opening ??= open().catch((error) => {
      // A phone that was just switched on opens no storage before it is unlocked.
      opening = undefined
      throw error
    })
    return opening
  }
  const open = async () => {
    const db = await openDatabase()
    db.run("CREATE TABLE IF NOT EXISTS kept (name TEXT PRIMARY KEY, value TEXT)")
    const kept: Kept = Object.fromEntries(
      db.all("SELECT name, value FROM kept").map(([name, value]) => [name, JSON.parse(`${value}`)]),
    )
    seemsToHaveLeft = () => kept.geofence?.leaptAt !== undefined
    const keep = <Name extends keyof Kept>(name: Name, value: Kept[Name]) => {
      kept[name] = value
      if (value === undefined) db.run("DELETE FROM kept WHERE name = ?", [name])
      else db.run("INSERT OR REPLACE INTO kept (name, value) VALUES (?, ?)", [name, JSON.stringify(value)])
    }
    const waiting = new WaitingPositions(db, (status) => tell("http", { status }))
    return { db, kept, keep, waiting }
  }
  type Memory = Awaited<ReturnType<typeof open>>

  const positionOf = ({ timestamp, ...fix }: Fix, { kept }: Memory): Position => ({
    ...fix,
    uuid: randomUUID(),
    timestamp: new Date(timestamp).toISOString(),
    odometer: Math.round(kept.odometer ?? 0),
    ...(kept.profile?.upload && { extras: kept.profile.upload.extras }),
  })

  const moveOdometer = ({ coords }: Fix, hasLeapt: boolean, { kept, keep }: Memory) => {
    const { latitude, longitude, accuracy } = coords
    const { milestone } = kept
    const step = milestone ? distanceInMeters(milestone, coords) : 0
    if (milestone && step < Math.max(shortestStepMeters, doubtOf(accuracy))) return
    keep("milestone", { latitude, longitude })
    if (step && !hasLeapt) keep("odometer", (kept.odometer ?? 0) + step)
  }

  /** Whether a phone may only take itself for somewhere else. A browser tells a new place only once. */
  const mayBeLeap = (from: Fix | undefined, fix: Fix) =>
    source.isHidden !== undefined &&
    (from === undefined || (!from.mock && isLeap(from, fix)) || fix.timestamp - from.timestamp > silenceMs)

  /** `cameAt`: since when the device has been there, where that may be a leap. */
  const checkGeofence = ({ coords, timestamp }: Fix, cameAt: number | undefined, { kept, keep }: Memory) => {
    if (!kept.geofence) return
    const { isInside, leaptAt, radiusMeters } = kept.geofence
    const distance = distanceInMeters(kept.geofence, coords)
    // Leaving can end a visit, so a rough fix is not enough for it.
    const isInsideNow = distance <= radiusMeters + (isInside ? doubtOf(coords.accuracy) : 0)
    // Nor is a leap, unless the phone stays by it.
    const since = isInside && !isInsideNow ? (leaptAt ?? cameAt) : undefined
    if (since !== undefined && timestamp - since < leapMs) {
      if (since !== leaptAt) keep("geofence", { ...kept.geofence, leaptAt: since })
      return
    }
    // A crossing that nobody hears of would be lost: it is told when somebody listens again.
    const hasCrossed = isInsideNow !== isInside
    const isTold = hasCrossed && listeners.geofence.size > 0
    const isUntold = hasCrossed && !isTold
    if (!isTold && isUntold === Boolean(kept.geofence.isUntold) && leaptAt === undefined) return
    const changes = { isInside: isTold ? isInsideNow : isInside, isUntold, leaptAt: undefined }
    keep("geofence", { ...kept.geofence, ...changes })
    if (isTold) tell("geofence", { action: isInsideNow ? "ENTER" : "EXIT" })
  }

  const record = ({ profile, place }: Kept) =>
    profile && source.record(place?.isResting ? { ...profile, ...resting } : profile)

  /** Notices when the device lies still, and when it has left the place. Answers whether the fix tells of the person. */
  const followPlace = ({ coords, timestamp }: Fix, { kept, keep }: Memory) => {
    const { place } = kept
    const { latitude, longitude, accuracy } = coords
    const reach = restingPlace.radiusMeters + Math.min(accuracy, roughMeters)
    const isInHand = !source.isHidden?.()
    const isThere = place && distanceInMeters(place, coords) <= reach
    const wokenAt = place?.isResting ? timestamp : place?.wokenAt
    if (!isThere) keep("place", { latitude, longitude, since: timestamp, wokenAt })
    else if (!isInHand && !place.isResting && timestamp - place.since >= restingPlace.afterMs)
      keep("place", { ...place, isResting: true })

    // Rough positions were asked for: they are no way, and must not end a visit as if nothing better could be had.
    if (place?.isResting && isThere) return false
    const isWaking = wokenAt !== undefined && timestamp - wokenAt < wakingMs
    // Who holds the device elsewhere by now, perhaps indoors, mustn't be told for so long that he is still where it lay.
    return !isWaking || accuracy <= (isInHand && !isThere ? roughMeters : goodMeters)
  }

  /** Taken in the hand, it looks about as usual again: also where no position comes that could tell of a new place. */
  const wake = ({ kept, keep }: Memory) => {
    const { place } = kept
    if (!place?.isResting || source.isHidden?.()) return false
    const now = Date.now()
    keep("place", { ...place, since: now, isResting: false, wokenAt: now })
    Promise.resolve(record(kept)).catch((error) => reportError("looking about as usual", error))
    return true
  }

  let recorded: Coordinates | undefined
  const isStep = ({ coords }: Fix, distanceFilter: number) => {
    if (recorded && distanceInMeters(recorded, coords) < distanceFilter) return false
    recorded = coords
    return true
  }

  const isLate = ({ timestamp }: Fix) =>
    latest !== undefined && isRecent(latest.timestamp, lateMs) && latest.timestamp - timestamp > lateMs

  /** Takes recorded fixes. Resolves when they are stored and, where it is time for it, sent. */
  const receive = async (received: readonly Fix[]) => {
    const memorized = await memory()
    const { db, kept, waiting } = memorized
    const wasResting = kept.place?.isResting
    const { account = "", upload, distanceFilter = 0 } = kept.profile ?? {}
    const news = db.transaction(() => {
      const fixes = source.isHidden
        ? received.filter((fix) => fix.mock || followPlace(fix, memorized))
        : received
      return fixes.flatMap((fix) => {
        const isNews = !isLate(fix)
        const hasLeapt = latest !== undefined && !latest.mock && isLeap(latest, fix)
        const isDoubtful = mayBeLeap(latest, fix)
        if (isNews) latest = fix
        if (!fix.mock) moveOdometer(fix, hasLeapt, memorized)
        const position = positionOf(fix, memorized)
        if (upload && isStep(fix, distanceFilter)) waiting.add(position, account)
        return isNews ? { fix, position, isDoubtful } : []
      })
    })
    for (const { fix, position, isDoubtful } of news) {
      const cameAt = Math.min(fix.timestamp, kept.place?.since ?? fix.timestamp)
      if (!fix.mock) checkGeofence(fix, isDoubtful ? cameAt : undefined, memorized)
      tell("position", position)
    }
    if (kept.place?.isResting !== wasResting) await record(kept)
    if (upload) await waiting.send(upload)
  }

  const bestFix = ({ timeoutSeconds, desiredAccuracyMeters, samples }: PositionRequest) =>
    new Promise<Fix>((resolve, reject) => {
      let best: Fix | undefined
      let left = samples
      let patience: ReturnType<typeof setTimeout> | undefined
      const end = (error?: Error) => {
        stop()
        clearTimeout(patience)
        clearTimeout(timeout)
        if (best) resolve(best)
        else reject(error ?? new Error(`No position within ${timeoutSeconds} seconds`))
      }
      const timeout = setTimeout(end, timeoutSeconds * 1000)
      const stop = source.watch(
        { accuracy: "high", interval: 500, distanceFilter: 0 },
        (fix) => {
          if (!best || fix.coords.accuracy < best.coords.accuracy) best = fix
          left -= 1
          clearTimeout(patience)
          if (left <= 0 || best.coords.accuracy <= desiredAccuracyMeters) end()
          else patience = setTimeout(end, patienceMs)
        },
        end,
      )
    })

  const isFreshEnough = ({ coords, timestamp }: Fix, request: PositionRequest) =>
    isRecent(timestamp, request.maximumAgeMs) && coords.accuracy <= request.desiredAccuracyMeters

  return {
    receive,

    /** The position now. Fails when there is none in time. */
    async getCurrentPosition(request: PositionRequest) {
      const waking = memory().then(wake)
      const known = latest && isFreshEnough(latest, request) ? latest : undefined
      const found = known ?? (await bestFix(request))
      const isWoken = await waking
      const memorized = await memory()
      // Nothing may come between this and the geofence: the same position, recorded meanwhile, would seem to be no leap.
      const cameAt = mayBeLeap(latest, found) ? found.timestamp : undefined
      latest = found
      // A device that lies still records nothing that could tell it.
      if (!found.mock) checkGeofence(found, cameAt, memorized)
      // Who takes it out at a shop's door isn't at his car any more.
      if (isWoken)
        receive([found]).catch((error) => reportError("recording the position that was asked for", error))
      return positionOf(found, memorized)
    },

    /** Follows the device while the application is open. Answers the way to stop. */
    watchPosition: (options: Pace, onFix: (fix: Fix) => void, onError: (error: Error) => void = () => {}) =>
      source.watch(options, onFix, onError),

    getProviderState: () => source.providerState(),
    requestPermission: () => source.askPermission({ permission: "WhenInUse" }),

    /**
     * Replaces the whole profile; it also holds while the application is closed. Answers whether positions are being
     * recorded.
     */
    async configure(profile: TrackingProfile) {
      const { kept, keep, waiting } = await memory()
      const { account, upload } = profile
      if (kept.driver && kept.driver !== account) keep("odometer", undefined)
      keep("driver", account)
      keep("profile", profile)
      if (upload) void waiting.tryAgain(upload, account)
      const enabled = await source.isRecording()
      if (enabled) await record(kept)
      return { enabled }
    },

    /** Asks for permission where it is missing, and records. Fails when the device won't. */
    async start() {
      const { kept, keep } = await memory()
      if (!kept.profile) throw new Error("Configure the location service before starting it")
      if (!(await source.askPermission(kept.profile))) throw new Error("No permission for the position")
      keep("place", undefined)
      await record(kept)
    },

    stop: () => source.stopRecording(),

    /**
     * Stops, and keeps nothing of whoever was followed: neither his positions nor his token. Only the odometer stays, for him
     * alone: who signs in again ends his day with it.
     */
    async forget() {
      await source.stopRecording()
      const { db, kept, keep } = await memory()
      for (const name of Object.keys(kept) as (keyof Kept)[])
        if (name !== "odometer" && name !== "driver") keep(name, undefined)
      db.run("DELETE FROM position")
    },

    /** The one geofence, round the client of the moment; it takes the place of an earlier one. */
    async addGeofence({ latitude, longitude, radiusMeters }: Geofence) {
      const memorized = await memory()
      const { geofence: known } = memorized.kept
      // Set again, it still knows that the person was inside, and since when he may only seem to have left.
      const isSame =
        known?.latitude === latitude && known.longitude === longitude && known.radiusMeters === radiusMeters
      memorized.keep("geofence", isSame ? known : { latitude, longitude, radiusMeters, isInside: false })
      if (latest && !latest.mock) checkGeofence(latest, undefined, memorized)
    },
    /** Whether the newest position is outside the geofence, and may be a leap. */
    seemsToHaveLeft: () => seemsToHaveLeft(),
    removeGeofence: async () => (await memory()).keep("geofence", undefined),

    /** Where the device was when it last moved, also while the application was closed. */
    async getLastPlace(): Promise<Coordinates | undefined> {
      const { geofence, milestone } = (await memory()).kept
      if (!geofence?.isInside || geofence.isUntold) return milestone
      const { latitude, longitude, radiusMeters } = geofence
      // Who hasn't left is there still: the last position was a false or a rough one.
      return milestone && distanceInMeters(geofence, milestone) <= radiusMeters
        ? milestone
        : { latitude, longitude }
    },
    getOdometer: async () => Math.round((await memory()).kept.odometer ?? 0),
    async setOdometer(meters: number) {
      const { keep } = await memory()
      keep("odometer", meters)
      keep("milestone", undefined)
    },

    /** Answers the way to stop listening. */
    on<Name extends keyof LocationEvents>(name: Name, listener: (event: LocationEvents[Name]) => void) {
      const set: Set<(event: LocationEvents[Name]) => void> = listeners[name]
      set.add(listener)
      return () => set.delete(listener)
    },
  }
}
