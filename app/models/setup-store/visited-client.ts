import { ClientHelper } from "../../helpers/client-helper"
import { UserHelper } from "../../helpers/user-helper"
import { VisitHelper } from "../../helpers/visit-helper"
import type { Api } from "../../services/api"

/** The client as the back office knows him now, stored. Nothing when it can't be had. */
const refreshed = async (api: Api, clientId: string) => {
  const answer = await api.getClientById(clientId)
  if (answer.kind !== "ok") return undefined
  const { user_id } = await new UserHelper().getUser()
  const { client } = answer
  const isMine = client.assignedTo.some(({ _id }) => _id === user_id)
  // The next full pull takes him away, unless the back office lists him again.
  Object.assign(client, { toBeDeleted: true, disabled: client.disabled || !isMine })
  await new ClientHelper().addClients([client])
  return client
}

/**
 * Whether the client of the running visit was disabled, or given to somebody else, since the visit began. He may be
 * gone from the phone by now, so he is looked for by the id that he had before the pull.
 */
export const isVisitedClientDisabled = async (api: Api, clientId?: string) => {
  try {
    const visits = new VisitHelper()
    const visitedId = (await visits.getCurrentVisitAsPureObject())?.visit_client.client_id
    const checkedId = clientId ?? visitedId
    const fresh = checkedId ? await refreshed(api, checkedId) : undefined
    if (!visitedId) return false
    const isDisabled =
      fresh?.disabled || (await new ClientHelper().getRealmClientById(visitedId)).disabled === true
    await visits.updateIsClientDisabledFlag(isDisabled)
    return isDisabled
  } catch {
    return false
  }
}
