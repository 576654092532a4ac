import { types } from "mobx-state-tree"
import { dropFiles } from "../../helpers/kept-files-helper"
import { SavedAvailabilityMslHelper } from "../../helpers/saved-availability-msl-helper"
import { translate } from "../../i18n"
import { setters } from "../extensions/setters"
import { beginJob } from "../job-store/by-job"
import { mslStoreModel } from "../msl-store-model"

/** The photos of shelves, kept on the phone until they are submitted, also when their visit is over. */
export const PhotoLists = mslStoreModel("StoreCheckStore")
  .props({
    /** The addresses of the photos on the screen, in the order in which they were taken. */
    selectedPlanGramImagesModel: types.frozen<readonly string[]>([]),
    /** How many of them the running submission has uploaded. */
    activeUploadIndex: 0,
  })
  .views((self) => ({
    /** The most photos that one availability check or one planogram can have. */
    get mostPhotos() {
      return 30
    },
    /**
     * The key of a photo list. It has the client's id, since clients share must-stock lists and jobs, but no photos.
     */
    listOfClient(key: string) {
      const { visitClient } = self.rootStore.visitStore.currentVisitData
      // The visit can end by itself while the representative takes photos.
      if (!visitClient) throw new Error(translate("activitiesTab.noVisitFound"))
      return `${visitClient.id}/${key}`
    },
  }))
  .actions((self) =>
    setters(self, {
      updateSelectedPlanoGramModel: "selectedPlanGramImagesModel",
      updateActiveUploadIndex: "activeUploadIndex",
    }),
  )
  .actions((self) => {
    const lists = new SavedAvailabilityMslHelper()
    const storePlanoGramModelImages = (key: string, planoGramImages: readonly string[]) =>
      self.following(() => lists.storePlanoGramImages({ id: self.listOfClient(key), planoGramImages }))

    return {
      storePlanoGramModelImages,

      getPlanoGramModelImages: (key: string) =>
        self.following(async () => {
          // If reading fails, the photos of the former list must not stay on the screen.
          self.updateSelectedPlanoGramModel([])
          self.updateSelectedPlanoGramModel(await lists.getPlanoGramImages(self.listOfClient(key)))
        }),

      async addSingleImage(key: string, photo: string) {
        if (self.selectedPlanGramImagesModel.length >= self.mostPhotos) return
        self.updateSelectedPlanoGramModel([...self.selectedPlanGramImagesModel, photo])
        await storePlanoGramModelImages(key, self.selectedPlanGramImagesModel)
        if (key === self.jobData.job_id) await beginJob(self.jobData)
      },

      async deleteSingleImage(key: string, index: number) {
        const photo = self.selectedPlanGramImagesModel[index]
        const left = self.selectedPlanGramImagesModel.filter((_, place) => place !== index)
        self.updateSelectedPlanoGramModel(left)
        await storePlanoGramModelImages(key, left)
        if (photo) await dropFiles([photo])
      },
    }
  })
