import initSqlJs from "sql.js"
import { sqlJsDatabase } from "../sql/sql-js"
import { createLocation } from "./service"
import type { Fix, LocationSource, ProviderState, TrackingProfile } from "./types"

const openInMemory = async () => {
  const { Database } = await initSqlJs()
  return sqlJsDatabase(new Database())
}

/** A device for unit tests, which give it its positions. */
export const handheldDevice = (openDatabase = openInMemory) => {
  const watchers = new Set<(fix: Fix) => void>()
  let provider: ProviderState = {
    enabled: true,
    gps: true,
    network: true,
    status: 3,
    accuracyAuthorization: 0,
  }
  let tellProvider = () => {}
  let recorded: TrackingProfile | undefined
  let isHidden = true
  const source: LocationSource = {
    isHidden: () => isHidden,
    watch(_options, onFix) {
      watchers.add(onFix)
      return () => watchers.delete(onFix)
    },
    providerState: async () => provider,
    onProviderChange(listener) {
      tellProvider = listener
      return () => {}
    },
    askPermission: async () => provider.status >= 3,
    async record(profile) {
      recorded = profile
    },
    async stopRecording() {
      recorded = undefined
    },
    isRecording: async () => recorded !== undefined,
  }
  const location = createLocation(source, openDatabase)
  return {
    location,
    isWatched: () => watchers.size > 0,
    isRecording: () => recorded !== undefined,
    accuracy: () => recorded?.accuracy,
    /** Gives a fix to the current watchers; `location.receive` takes those that are recorded. */
    give(fix: Fix) {
      for (const watcher of watchers) watcher(fix)
    },
    takeInHand() {
      isHidden = false
    },
    changeProvider(changes: Partial<ProviderState>) {
      provider = { ...provider, ...changes }
      tellProvider()
    },
  }
}

/** Stands behind `location` in every unit test. */
export const testDevice = handheldDevice()
export const { location } = testDevice
