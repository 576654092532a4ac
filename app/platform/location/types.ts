export type Coordinates = { latitude: number; longitude: number }

/** One reading of the device's position. */
export type Fix = {
  coords: Coordinates & {
    /** The radius in metres within which the device is. */
    accuracy: number
    altitude: number | null
    heading: number | null
    speed: number | null
  }
  timestamp: number
  /** Only there when another application made the position up. */
  mock?: true
}

/** A fix as it is handed on and uploaded. */
export type Position = Omit<Fix, "timestamp"> & {
  uuid: string
  timestamp: string
  /** Metres. */
  odometer: number
  extras?: Record<string, unknown>
}

export type PositionRequest = {
  timeoutSeconds: number
  /** How old a known position may be; with 0 the device is asked anew. */
  maximumAgeMs: number
  /** A position this precise is taken at once. */
  desiredAccuracyMeters: number
  /** The best of so many is taken. */
  samples: number
}

export type ProviderState = {
  enabled: boolean
  gps: boolean
  network: boolean
  /** 0 not asked yet, 1 restricted, 2 denied, 3 always, 4 while in use. */
  status: 0 | 1 | 2 | 3 | 4
  /** 0 full, 1 reduced. */
  accuracyAuthorization: 0 | 1
}

/** How the positions are sent while somebody is tracked. */
export type UploadProfile = {
  url: string
  headers: Record<string, string>
  /** Goes with every request, beside its `location` list. */
  params: Record<string, unknown>
  /** Goes with every position. */
  extras: Record<string, unknown>
  /** A request is sent once so many positions wait, and takes no more than `batchUpTo`. */
  batchFrom: number
  batchUpTo: number
}

/** How exactly and how often the device looks where it is. */
export type Pace = {
  /** High is the best that the device gives, medium some ten metres, low some hundred and without satellites. */
  accuracy: "high" | "medium" | "low"
  /** Metres between two positions. */
  distanceFilter: number
  /** Milliseconds between two positions. */
  interval: number
}

export type TrackingProfile = Pace & {
  /** Who is followed. What was recorded for one account never counts or travels with the sign-in of another. */
  account: string
  permission: "Always" | "WhenInUse"
  /**
   * Explains why, before the system asks for "Always". In each text, "{backgroundPermissionOptionLabel}" stands for the
   * system's own name of that choice, and for `usualLabel` on a phone that doesn't tell it.
   */
  rationale?: {
    title: string
    message: string
    positiveAction: string
    negativeAction: string
    usualLabel: string
  }
  /** What Android shows for as long as it records. */
  notification: { title: string; body: string }
  /** Without it nothing is stored and nothing sent. */
  upload?: UploadProfile
}

export type Geofence = Coordinates & { radiusMeters: number }

export type LocationEvents = {
  position: Position
  providerChange: ProviderState
  /** The back office's answer to an upload. */
  http: { status: number }
  geofence: { action: "ENTER" | "EXIT" }
}

/** What a phone and a browser do each in their own way. */
export type LocationSource = {
  /** Only phones have it: whether nobody sees the application. At rest then, they look about less often. */
  isHidden?: () => boolean
  /** Fixes for as long as the application is open. Answers the way to stop. */
  watch(options: Pace, onFix: (fix: Fix) => void, onError: (error: Error) => void): () => void
  providerState(): Promise<ProviderState>
  onProviderChange(listener: () => void): () => void
  askPermission(profile: Pick<TrackingProfile, "permission" | "rationale">): Promise<boolean>
  /** Hands fixes to the service's `receive`, on a phone also while nobody looks. Called again, the new profile holds. */
  record(profile: TrackingProfile): Promise<void>
  stopRecording(): Promise<void>
  isRecording(): Promise<boolean>
}
