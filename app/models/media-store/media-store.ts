import { types } from "mobx-state-tree"
import { type AssignedProduct, MediaHelper, type ProductFile } from "../../helpers/media-helper"
import { getUserData } from "../../helpers/user-data"
import { translate } from "../../i18n"
import { generateUUID } from "../../utils/ids"
import { showToast } from "../../utils/toast"
import { storeModel } from "../store-model"

/** The files about the products of the client who is visited. */
export const MediaModel = storeModel("Media")
  .props({
    assignedProducts: types.frozen<readonly AssignedProduct[]>([]),
    /** The file that is being downloaded, and its progress from 0 to 1. */
    processingMediaId: "",
    processingMediaFileRatio: 0,
  })
  .actions((self) => ({
    updateAssignedProducts(products: readonly AssignedProduct[]) {
      self.assignedProducts = products
    },
    callBack(mediaId: string, ratio: number) {
      self.processingMediaId = mediaId
      self.processingMediaFileRatio = ratio
    },
  }))
  .actions((self) => {
    const stored = new MediaHelper()
    const showStored = async () => self.updateAssignedProducts(await stored.getAssignedProducts())
    return {
      getAssignedProductsFromRealm: () => self.following(showStored),

      async saveMedia(files: readonly ProductFile[]) {
        const failed = await stored.saveMediaToStorage(files, self.callBack)
        self.callBack("", 0)
        await showStored()
        if (failed.length === 0) return
        const { isConnected } = self.rootStore.networkInfoStore
        const reason = translate(isConnected ? "common.errorOccurredTryAgain" : "netInfo.poorConnection")
        showToast(reason, null, 2000, "warning")
      },

      /** Whether the file is still on the phone. If not, it shows as not downloaded. */
      async isStillHere(file: ProductFile) {
        const isHere = await stored.isStillHere(file)
        if (!isHere) await showStored()
        return isHere
      },

      async markAsClicked(file: ProductFile) {
        await stored.clickItem(file._id)
        await showStored()
      },

      /** Tells the back office which file the client was shown. It isn't queued: without network it is lost. */
      async postClickedMedia({ _id }: ProductFile, product_id: string, product_name: string) {
        const { visitId, visitClient } = self.rootStore.visitStore.currentVisitData
        const { userId, userName } = await getUserData({ getUserId: true, getUserName: true })
        if (!visitClient) return
        await self.environment.api.postAssignedMediaClick({
          visit_id: visitId,
          creator: { _id: userId, type: "rep", name: userName },
          type: "media",
          media_id: _id,
          product_id,
          product_name,
          client_id: visitClient.id,
          client_name: visitClient.name,
          time: `${Date.now()}`,
          sync_id: generateUUID(),
        })
      },

      resetStore() {
        self.assignedProducts = []
        self.callBack("", 0)
        self.setStatus("idle")
      },
    }
  })
