import { dropFiles } from "../../helpers/kept-files-helper"
import { nothingSaid, SavedAvailabilityMslHelper } from "../../helpers/saved-availability-msl-helper"
import { UserHelper } from "../../helpers/user-helper"
import { sendStartOf } from "../../services/offline/turns"
import { reporting } from "../../utils/failures"
import { syncIdOf } from "../../utils/ids"
import { activityEnvelope } from "../visit-store/activity-envelope"
import { PhotoLists } from "./photo-lists"

/**
 * Photos of shelves, beside pictures of how these should look. They aren't queued: submitting them needs the network.
 */
export const Planograms = PhotoLists.actions((self) => {
  /** The addresses of photos that a failed submission has uploaded, by their local ones: they aren't uploaded again. */
  const uploaded = new Map<string, string>()
  const lists = new SavedAvailabilityMslHelper()

  const upload = async (photo: string) => {
    const address = uploaded.get(photo) ?? (await self.environment.api.uploadImageToAmmazonS3(photo)).imgUrl
    uploaded.set(photo, address)
    return address
  }

  return {
    complianceSaid(mslId: string) {
      const { visitClient } = self.rootStore.visitStore.currentVisitData
      return lists.getComplianceSaid(visitClient ? self.listOfClient(mslId) : "")
    },

    /** The addresses of the pictures that show how the shelf should look. */
    getPlanoGram: (mslId: string) => self.following(() => self.environment.api.getPlanoGramModel(mslId)),

    /** Completes once the back office has the planogram. Until then, the photos stay. */
    async uploadImagesToMediaServices(mslId: string, doesComply: boolean, reason: string) {
      const photos = self.selectedPlanGramImagesModel
      // Read now: the visit can end by itself during the upload.
      const photoList = self.listOfClient(mslId)
      await lists.storePlanoGramImages({
        id: photoList,
        planoGramImages: photos,
        does_comply: doesComply,
        compliance_reason: reason,
      })
      const { battery_level, geo_tag, ...envelope } = await activityEnvelope(self.rootStore)
      const { user_name } = await new UserHelper().getUser()
      const actual_planogram_imgs: string[] = []
      self.updateActiveUploadIndex(0)
      for (const photo of photos) {
        actual_planogram_imgs.push(await upload(photo))
        self.updateActiveUploadIndex(actual_planogram_imgs.length)
      }

      await sendStartOf(envelope)
      const answer = await self.environment.api.submitPlanoGram({
        ...envelope,
        actual_planogram_imgs,
        does_planogram_comply: doesComply,
        planogram_reason: reason,
        msl_id: mslId,
        user_name,
        // The answer may get lost, or the application may end before it: with the same `sync_id`, it counts only once.
        sync_id: await syncIdOf([envelope.visit_id, mslId, doesComply, reason, photos]),
        geo_tag: { lng: geo_tag.lng, lat: geo_tag.lat },
      })
      if (answer instanceof Error) throw answer
      if (answer.kind !== "ok") throw new Error(answer.kind)

      // The upload may have taken minutes. Keep the photos that the representative has taken meanwhile.
      const isLeft = (photo: string) => !photos.includes(photo)
      for (const photo of photos) uploaded.delete(photo)
      self.updateSelectedPlanoGramModel(self.selectedPlanGramImagesModel.filter(isLeft))
      self.updateActiveUploadIndex(0)
      await reporting("forgetting the photos of a planogram", async () => {
        const planoGramImages = (await lists.getPlanoGramImages(photoList)).filter(isLeft)
        await lists.storePlanoGramImages({ id: photoList, planoGramImages, ...nothingSaid })
        await dropFiles(photos)
      })
    },
  }
})
