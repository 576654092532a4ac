import { types } from "mobx-state-tree"
import { dropFiles } from "../../helpers/kept-files-helper"
import { keepOpenWork } from "../../helpers/open-work"
import { unselectTags } from "../../helpers/tags-helper"
import { translate } from "../../i18n"
import { reportError } from "../../platform/crash-reporter"
import { reporting } from "../../utils/failures"
import type { KeptPhoto } from "../../utils/kept-files"
import { keptWithVisit } from "../extensions/kept-with-visit"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"
import type { photoEnvelope } from "../visit-store/activity-envelope"
import { recordActivity } from "../visit-store/record-activity"

/** The photos that are taken in a visit, with their caption, until they are submitted. */
export const PhotoDetailsStoreModel = storeModel("PhotoDetailsStore")
  .props({
    /** The photo with which the screen was opened, if any. */
    image: types.frozen<string | null>(null),
    images: types.frozen<readonly KeptPhoto[]>([]),
    caption: "",
    errorMessage: types.maybeNull(types.string),
  })
  .actions((self) => ({
    ...setters(self, { updateError: "errorMessage", setDefaultState: "image", updateCaption: "caption" }),
    updateImages(images: readonly KeptPhoto[]) {
      const gone = self.images.filter((photo) => !images.includes(photo))
      self.images = images
      void dropFiles(gone.map(({ uri }) => uri))
    },
    /** Photos that were taken stay until they are submitted. */
    resetState() {
      self.image = null
      self.status = "idle"
      self.errorMessage = null
    },
  }))
  .actions((self) => ({
    afterCreate: () =>
      keptWithVisit(self, "photos", {
        read: () => (self.images.length > 0 ? self.images : undefined),
        takeUp: (photos = []) => self.updateImages(photos),
      }),
    /** Completes once the photos are in the queue. If they can't be stored, it fails and they stay. */
    async submitPhoto(body: Awaited<ReturnType<typeof photoEnvelope>> & { photo: string | null }) {
      const { caption, images } = self
      self.setStatus("pending")
      try {
        // The visit can end by itself at this moment, which deletes its photos: then there is nothing to submit.
        if (images.length === 0) throw new Error(translate("activitiesTab.noVisitFound"))
        await recordActivity(self.rootStore, {
          type: "photo",
          path: "activity-photo",
          body: { ...body, caption, media: images.map(({ _id }) => ({ _id, done: false })) },
          files: images,
          alongside(db) {
            unselectTags(db, "photo")
            keepOpenWork(db, { photos: undefined })
          },
        })
      } catch (error) {
        self.setStatus("idle")
        self.updateError(error instanceof Error ? error.message : String(error))
        reportError("error in submitPhoto", error)
        throw error
      }
      self.updateImages(self.images.filter((photo) => !images.includes(photo)))
      self.updateCaption("")
      self.setStatus("done")
      await reporting("showing the selected tags", self.rootStore.tagStore.getSelectedTags)
    },
  }))
