import { ClientHelper } from "../../helpers/client-helper"
import type { ClientRow } from "../../helpers/clients-helper"
import { getUnsentClients } from "../../helpers/unsent-clients"

/** A client as he was recorded on this phone. */
export type RecordedRow = Partial<ClientRow> & {
  readonly syncId: string
  /** He has still to go to the back office and to come from there. A new one can't be chosen before. */
  readonly isWaiting: boolean
}

/** Whoever waits to be sent, as the queue has them. After them those of `before` who are new. */
export const withWaiting = (before: readonly RecordedRow[]): RecordedRow[] => {
  const stored = new ClientHelper()
  const waiting = getUnsentClients().map(({ syncId, clientId, values }) => ({
    ...(clientId && stored.getClientRow(clientId)),
    ...values,
    syncId,
    isWaiting: true,
  }))
  // Who was only changed, and isn't waiting any more, has his place in the list.
  const isNew = (row: RecordedRow) => !row.client_id || !row.isWaiting
  return [
    ...waiting,
    ...before.filter((row) => isNew(row) && !waiting.some(({ syncId }) => syncId === row.syncId)),
  ]
}

/** The same after a pull, which has brought the new ones: nothing but his name tells who is who. */
export const withArrived = (before: readonly RecordedRow[]) =>
  withWaiting(
    before.map((row) => {
      const client = !row.client_id && new ClientHelper().getNewestClientNamed(row.name ?? "")
      return client ? { ...client, syncId: row.syncId, isWaiting: false } : row
    }),
  )
