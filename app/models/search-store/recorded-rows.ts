import { ClientHelper } from "../../helpers/client-helper"
import type { ClientRow } from "../../helpers/clients-helper"
import { getUnsentClients } from "../../helpers/unsent-clients"

/** A client as he was recorded on this phone. */
export type RecordedRow = Partial<ClientRow> & {
  readonly syncId: string
  /** He has still to go to the back office and to come from there. A new one can't be chosen before. */
  readonly isWaiting: boolean
  /** The back office's words against him, as one of a name that it has. */
  readonly refusal?: string
  /** Of a new one: the clients who had his name before he came. Shops of one name are common. */
  readonly namesakes?: readonly string[]
}

/** Whoever waits to be sent, as the queue has them. After them those of `before` who are new. */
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
  // Who was only changed, and isn't waiting any more, has his place in the list.
  const isNew = (row: RecordedRow) => !row.client_id || !row.isWaiting
  return [
    ...waiting,
    ...before.filter((row) => isNew(row) && !waiting.some(({ syncId }) => syncId === row.syncId)),
  ].map((row) =>
    row.client_id || row.namesakes ? row : { ...row, namesakes: stored.getIdsOfClientsNamed(row.name ?? "") },
  )
}

/** The same after a pull, which has brought the new ones: nothing but his name tells who is who. */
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
      // He can come before the phone hears that he has arrived: then he is still waiting.
      return { ...client, syncId: row.syncId, isWaiting: false, namesakes: row.namesakes }
    }),
  )
}
