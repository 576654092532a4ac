import { ClientHelper } from "../../helpers/client-helper"
import type { Api } from "../../services/api"
import { Client } from "../../services/api/models/clients"

type Change = NonNullable<Awaited<ReturnType<ClientHelper["getUnsentChange"]>>>

const idOf = (value: unknown) =>
  typeof value === "object" && value && "_id" in value ? value._id : undefined

/**
 * Adds a change that is still in the queue to the client. The back office's answer (`known`) doesn't contain
 * it yet, and saving a form without it would undo it. The change has ids where the form needs names: these
 * are looked up.
 */
export const withUnsentChange = async (api: Api, known: Client, change: Change) => {
  const { channel, chain, customFields } = change
  const findChannel = async () => {
    const found = (await api.getClientChannels()).find(({ _id }) => _id === channel)
    return found && { ...found, local_name: found.localName }
  }
  const findChain = async () => {
    const { name } = await new ClientHelper().getRealmClientById(`${chain}`)
    return { _id: chain, name: name ?? "" }
  }
  const fields = Object.entries(customFields ?? {}).map(([key, value]) => {
    const before = known.customFields[key]
    return [key, idOf(before) === value ? before : value]
  })
  return Client.fromDetails({
    ...change,
    channel: channel && (channel === idOf(known.channel) ? known.channel : await findChannel()),
    chain: chain && (chain === idOf(known.chain) ? known.chain : await findChain()),
    location_verified: known.locationVerified,
    customFields: { ...known.customFields, ...Object.fromEntries(fields) },
  })
}
