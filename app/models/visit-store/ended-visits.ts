import { storage } from "../../platform/storage"
import { UnSyncedHelper } from "../../services/offline/un-synced-helper"
import { readKept } from "../../utils/kept-json"

const storageKey = "droppedVisits"
/** Enough for more than a week. The back office only ever answers the latest visit. */
const remembered = 300

const droppedVisits = async () => readKept<string[]>(await storage.read(storageKey), [])

/**
 * Remembers a visit that has ended on this phone, even after a sign-out. The back office may still answer it
 * as open: it isn't told of a dropped visit, and its answer can be older than an end that it has just
 * accepted.
 */
export const dropVisit = async (visitId: string) =>
  storage.write(storageKey, JSON.stringify([...(await droppedVisits()), visitId].slice(-remembered)))

/** The ids of visits that have ended on this phone, but may still be open in the back office. */
export const endedVisits = async () => [...new UnSyncedHelper().getEndedVisits(), ...(await droppedVisits())]
