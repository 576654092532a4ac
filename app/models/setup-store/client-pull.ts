import { AdminHelper } from "../../helpers/admin-helper"
import { ClientHelper } from "../../helpers/client-helper"
import { UserHelper } from "../../helpers/user-helper"
import type { Api } from "../../services/api"

type Pull = {
  api: Api
  isAdmin: boolean
  /** Replaces all clients. Otherwise only those come that changed since the last pull. */
  isFull: boolean
  progress: (total: number, received: number) => void
}

/** Brings the clients up to date, page by page. Answers whether all came; nothing where nobody has clients. */
export const pullClients = async ({ api, isAdmin, isFull, progress }: Pull) => {
  const user = await new UserHelper().getUser()
  if (!isAdmin && !user.user_id) return undefined

  const account = isAdmin ? await new AdminHelper().getAdmin() : user
  const clients = new ClientHelper()
  // Taken before the request: what changes while the pages come is in the next pull.
  const mark = String(Date.now())
  if (isFull) await clients.bulkUpdateClients({ toBeDeleted: true })

  const since = isFull ? "0" : account.clients_last_updated
  const answer = await api.getClients(isAdmin ? undefined : user.user_id, since, progress, (page) =>
    clients.addClients(page),
  )
  // Half a pull leaves everything ready for the next one.
  if (answer.kind !== "ok" || !answer.isComplete) return false

  if (isFull) return clients.deleteToBeDeletedClients()
  if (isAdmin) await new AdminHelper().addOrUpdateAdminData({ clients_last_updated: mark })
  else await new UserHelper().addOrUpdateUserData({ clients_last_updated: mark })
  return true
}
