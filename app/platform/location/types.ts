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
  /** How many positions are compared; the most accurate one is taken. */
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

/** How recorded positions are uploaded. */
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

/** How accurately and how often the device determines its position. */
export type Pace = {
  /** High is the best that the device gives, medium some ten metres, low some hundred and without satellites. */
  accuracy: "high" | "medium" | "low"
  /** Metres between two positions. */
  distanceFilter: number
  /** Milliseconds between two positions. */
  interval: number
}

export type TrackingProfile = Pace & {
  /** The account that is tracked. Its positions are never counted or uploaded for another account. */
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
  /** The notification that Android shows while it records. */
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

/** The part of the service that differs between phone and browser. */
export type LocationSource = {
  /**
   * Whether the application is in the background. Only phones have it: hidden and at rest, they determine
   * their position less often.
   */
  isHidden?: () => boolean
  /** Reports fixes while the application is open. Answers a function that stops it. */
  watch(options: Pace, onFix: (fix: Fix) => void, onError: (error: Error) => void): () => void
  providerState(): Promise<ProviderState>
  onProviderChange(listener: () => void): () => void
  askPermission(profile: Pick<TrackingProfile, "permission" | "rationale">): Promise<boolean>
  /**
   * Records fixes and gives them to the service's `receive`, on a phone also in the background. Another call
   * replaces the profile.
   */
  record(profile: TrackingProfile): Promise<void>
  stopRecording(): Promise<void>
  isRecording(): Promise<boolean>
}
