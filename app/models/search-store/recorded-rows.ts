import { ClientHelper } from "../../helpers/client-helper"
import type { ClientRow } from "../../helpers/clients-helper"
import { getUnsentClients } from "../../helpers/unsent-clients"

/** A client who was recorded or changed on this phone. */
export type RecordedRow = Partial<ClientRow> & {
  readonly syncId: string
  /** The record still has to be sent, or pulled back. Until then, a new client can't be selected. */
  readonly isWaiting: boolean
  /** Why the back office refused the client, such as a name that exists already. */
  readonly refusal?: string
  /** For a new client: the ids of the clients who had the same name before. Many shops share a name. */
  readonly namesakes?: readonly string[]
}

/** The clients who wait in the queue, followed by the new ones of `before`. */
export const withWaiting = (before: readonly RecordedRow[]): RecordedRow[] => {
  const stored = new ClientHelper()
  const waiting = getUnsentClients().map(({ syncId, clientId, refusal, values }) => ({
    ...(clientId && stored.getClientRow(clientId)),
    ...values,
    syncId,
    isWaiting: true,
    refusal,
    namesakes: before.find((row) => row.syncId === syncId)?.namesakes,
  }))
  // A client who was only changed, and whose change was sent, is in the list of clients anyway.
  const isNew = (row: RecordedRow) => !row.client_id || !row.isWaiting
  return [
    ...waiting,
    ...before.filter((row) => isNew(row) && !waiting.some(({ syncId }) => syncId === row.syncId)),
  ].map((row) =>
    row.client_id || row.namesakes ? row : { ...row, namesakes: stored.getIdsOfClientsNamed(row.name ?? "") },
  )
}

/** The same after a pull, which may have brought the new clients. Only their names identify them. */
export const withArrived = (before: readonly RecordedRow[]) => {
  const stored = new ClientHelper()
  const found = before.flatMap(({ client_id }) => client_id ?? [])
  return withWaiting(
    before.map((row) => {
      if (row.client_id) return { ...row, ...stored.getClientRow(row.client_id) }
      const others = [...found, ...(row.namesakes ?? [])]
      const client = stored.getNewestClientNamed(row.name ?? "", others)
      if (!client) return row
      found.push(client.client_id)
      // If the queue still has the record, since its answer hasn't arrived, `withWaiting` marks the client as waiting.
      return { ...client, syncId: row.syncId, isWaiting: false, namesakes: row.namesakes }
    }),
  )
}
