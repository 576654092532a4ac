import { QueueStorage } from "./queue-storage"

export { formatRequestToRealm, type QueuedRequest } from "./queue-storage"

/** The queue of unsent writes. Holds no state: make one where you need it. */
export class UnSyncedHelper extends QueueStorage {}
