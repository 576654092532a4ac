import dayjs from "dayjs"
import { UserHelper } from "../../helpers/user-helper"
import type { DocumentHeader } from "../../sales/invoice"
import { generateSyncId } from "../../utils/ids"
import type { SalesState } from "./sales-state"

const day = "YYYY-MM-DD"
export const today = () => dayjs().format(day)

/** When a document of today is made out, and when it has to be paid. */
export const datesOf = ({ client }: SalesState) => ({
  issue_date: today(),
  due_date: dayjs()
    .add(client?.paymentTerm ?? 0, "day")
    .format(day),
})

/** The header of a new document. Without fields if the representative's record can't be read. */
export async function getInitInvoiceHeader(self: SalesState): Promise<DocumentHeader> {
  try {
    const { client, kind } = self
    const user = await new UserHelper().getUser()
    return {
      latest: true,
      currency: self.rootStore.settingsStore.salesSetting.currency ?? "",
      company_namespace: [user.namespace ?? ""],
      client_id: client?.client_id,
      type: kind.type,
      client_name: client?.name,
      delivery_date: null,
      sync_id: generateSyncId(),
      version: 2,
      ...datesOf(self),
      creator: { _id: user.user_id, name: user.name, type: "rep" },
      processable: true,
      origin_warehouse: user.assigned_warehouse,
      status: kind.status,
      failure_reasons: [],
    }
  } catch {
    return {}
  }
}
