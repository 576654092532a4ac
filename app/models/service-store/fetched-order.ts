import { ServiceHelper, siteOf } from "../../helpers/service-helper"
import { clientOf, nameOf } from "../../helpers/service-lists"
import type { Api } from "../../services/api"
import { isUnanswered } from "../../services/api/problem"
import { missing } from "../../utils/missing"
import { receivedDate } from "../../utils/received-date"

/** A work order as the back office knows it, in the form in which the phone reads its own. */
export const fetchWorkOrder = async (api: Api, _id: string) => {
  const answer = await api.fetchWorkOrderById(_id)
  if (answer.kind !== "ok") throw new Error(answer.kind, { cause: answer })
  const { workOrder } = answer
  return {
    ...workOrder,
    local_name: workOrder.local_name ?? "",
    description: workOrder.description ?? "",
    priority_human: workOrder.priority_human ?? "none",
    due_date: workOrder.due_date ?? null,
    createdAt: receivedDate(workOrder.createdAt) ?? null,
    client: nameOf(clientOf(workOrder)),
    client_location: siteOf(workOrder.client_location),
  }
}

/**
 * The stored work order. It is fetched if the phone doesn't have it yet, such as after a notification, or if it is
 * disabled: then it may belong to a colleague now, and its stored fields are outdated.
 */
export const findWorkOrder = async (api: Api, _id: string) => {
  const known = await new ServiceHelper().getWorkOrderById(_id).catch(() => undefined)
  if (known && !known.disabled) return known
  try {
    const order = await fetchWorkOrder(api, _id)
    if (order.disabled) throw missing("work order")
    return order
  } catch (error) {
    if (known && isUnanswered(error)) return known
    throw error
  }
}

const references = (records: readonly { readonly _id: string }[]) => records.map(({ _id }) => ({ _id }))

/** The order in the form in which a pull stores it: what it refers to is named by id only. */
export const asPulled = (order: Awaited<ReturnType<typeof fetchWorkOrder>>) => ({
  ...order,
  client_location: order.client_location._id ?? null,
  assets: references(order.assets),
  asset_units: references(order.asset_units),
  workorder_categories: references(order.workorder_categories),
  updatedAt: order.createdAt,
})
