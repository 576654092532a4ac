import initSqlJs from "sql.js"
import { sqlJsDatabase } from "../sql/sql-js"
import { createLocation } from "./service"
import type { Fix, LocationSource, ProviderState } from "./types"

const openInMemory = async () => {
  const { Database } = await initSqlJs()
  return sqlJsDatabase(new Database())
}

/** A device that is moved by hand, for unit tests. */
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
  let isRecording = false
  const source: LocationSource = {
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
    async record() {
      isRecording = true
    },
    async stopRecording() {
      isRecording = false
    },
    isRecording: async () => isRecording,
  }
  const location = createLocation(source, openDatabase)
  return {
    location,
    isWatched: () => watchers.size > 0,
    isRecording: () => isRecording,
    /** Gives a fix to whoever waits for one; `location.receive` gives those that are recorded. */
    give(fix: Fix) {
      for (const watcher of watchers) watcher(fix)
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
