import { storage } from "../../platform/storage"
import { UnSyncedHelper } from "../../services/offline/un-synced-helper"

const storageKey = "droppedVisits"
/** A visit is dropped at the end of a day at the most, and the back office tells only of the last ones. */
const remembered = 30

const droppedVisits = async (): Promise<string[]> => JSON.parse((await storage.read(storageKey)) ?? "[]")

/** Remembers a visit of whose end nobody tells the back office, also for after the next sign-in. */
export const dropVisit = async (visitId: string) =>
  storage.write(storageKey, JSON.stringify([...(await droppedVisits()), visitId].slice(-remembered)))

/** The ids of visits that are over for the phone, while the back office may still take them for open. */
export const endedVisits = async () => [...new UnSyncedHelper().getEndedVisits(), ...(await droppedVisits())]
