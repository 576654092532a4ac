import type { Instance } from "mobx-state-tree"
import { ServiceHelper } from "../../helpers/service-helper"
import { latestQuestion } from "../../utils/latest-question"
import { fetchWorkOrder, findWorkOrder } from "./fetched-order"
import type { ServiceState } from "./state"

/** What a details screen shows. A failure leaves what was open before. */
export const selections = (self: Instance<typeof ServiceState>) => {
  const service = new ServiceHelper()
  const openings = latestQuestion()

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

    getWorkOrderById(_id: string, source: "offline" | "online" = "offline") {
      const find = source === "offline" ? findWorkOrder : fetchWorkOrder
      return openings.ask(find(self.environment.api, _id), self.updateSelectedWorkOrder)
    },
  }
}
