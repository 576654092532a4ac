import { storage } from "../../platform/storage"
import { UnSyncedHelper } from "../../services/offline/un-synced-helper"
import { readKept } from "../../utils/kept-json"

const storageKey = "droppedVisits"
/** More than in a week: the back office tells only of the last ones. */
const remembered = 300

const droppedVisits = async () => readKept<string[]>(await storage.read(storageKey), [])

/**
 * Remembers a visit that is over here, also for after the next sign-in. Of some ends nobody tells the back office, and others it
 * has taken a moment ago may be missing in what it answers.
 */
export const dropVisit = async (visitId: string) =>
  storage.write(storageKey, JSON.stringify([...(await droppedVisits()), visitId].slice(-remembered)))

/** The ids of visits that are over for the phone, while the back office may still take them for open. */
export const endedVisits = async () => [...new UnSyncedHelper().getEndedVisits(), ...(await droppedVisits())]
