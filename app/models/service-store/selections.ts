import type { Instance } from "mobx-state-tree"
import { ServiceHelper, siteOf } from "../../helpers/service-helper"
import { clientOf, nameOf } from "../../helpers/service-lists"
import type { ServiceState } from "./state"

/** What a details screen shows. A failure leaves what was open before. */
export const selections = (self: Instance<typeof ServiceState>) => {
  const service = new ServiceHelper()

  /** In the form in which the phone keeps one. */
  const fetchWorkOrder = async (_id: string) => {
    const answer = await self.environment.api.fetchWorkOrderById(_id)
    if (answer.kind !== "ok") throw new Error(answer.kind)
    const order = answer.workOrder
    return {
      ...order,
      local_name: order.local_name ?? "",
      description: order.description ?? "",
      priority_human: order.priority_human ?? "none",
      due_date: order.due_date ?? null,
      createdAt: new Date(order.createdAt),
      client: nameOf(clientOf(order)),
      client_location: siteOf(order.client_location),
    }
  }

  return {
    async getAssetById(_id: string) {
      self.updateSelectedAsset(await service.getAssetById(_id))
    },
    async getAssetUnitById(_id: string) {
      self.updateSelectedAssetUnit(await service.getAssetUnitById(_id))
    },
    async getClientLocationById(_id: string) {
      self.updateSelectedClientLocation(await service.getClientLocationById(_id))
    },
    async getWorkRequestById(_id: string) {
      self.updateSelectedWorkRequest(await service.getWorkRequestById(_id))
    },
    getAssetByBarcode: (barcode: string) => service.getAssetByBarcode(barcode),

    /** One that isn't on this phone yet, as after a notification, is fetched in any case. */
    async getWorkOrderById(_id: string, source: "offline" | "online" = "offline") {
      const stored =
        source === "offline" ? await service.getWorkOrderById(_id).catch(() => undefined) : undefined
      self.updateSelectedWorkOrder(stored ?? (await fetchWorkOrder(_id)))
    },
  }
}
