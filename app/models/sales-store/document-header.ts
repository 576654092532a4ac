import dayjs from "dayjs"
import { UserHelper } from "../../helpers/user-helper"
import type { DocumentHeader } from "../../sales/invoice"
import { generateSyncId } from "../../utils/ids"
import type { SalesState } from "./sales-state"

const day = "YYYY-MM-DD"
export const today = () => dayjs().format(day)

/** When a document of today is made out, and when it has to be paid. */
export const datesOf = ({ rootStore }: SalesState) => ({
  issue_date: today(),
  due_date: dayjs()
    .add(rootStore.mapStore.selectedClient?.paymentTerm ?? 0, "day")
    .format(day),
})

/** With what a document begins. Without fields when the phone doesn't know who makes it. */
export async function getInitInvoiceHeader(self: SalesState): Promise<DocumentHeader> {
  try {
    const { mapStore, settingsStore } = self.rootStore
    const user = await new UserHelper().getUser()
    return {
      latest: true,
      currency: settingsStore.salesSetting.currency ?? "",
      company_namespace: [user.namespace ?? ""],
      client_id: mapStore.selectedClient?.client_id,
      type: self.kind.type,
      client_name: mapStore.selectedClient?.name,
      delivery_date: null,
      sync_id: generateSyncId(),
      version: 2,
      ...datesOf(self),
      creator: { _id: user.user_id, name: user.name, type: "rep" },
      processable: true,
      origin_warehouse: user.assigned_warehouse,
      status: self.kind.status,
      failure_reasons: [],
    }
  } catch {
    return {}
  }
}
