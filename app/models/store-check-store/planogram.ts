import { dropFiles } from "../../helpers/kept-files-helper"
import { nothingSaid, SavedAvailabilityMslHelper } from "../../helpers/saved-availability-msl-helper"
import { UserHelper } from "../../helpers/user-helper"
import { sendStartOf } from "../../services/offline/turns"
import { reporting } from "../../utils/failures"
import { syncIdOf } from "../../utils/ids"
import { activityEnvelope } from "../visit-store/activity-envelope"
import { PhotoLists } from "./photo-lists"

/** Shelves beside the pictures that show how they should look. These are sent at once, or not at all. */
export const Planograms = PhotoLists.actions((self) => {
  /** What a failed submission has brought already, by the photos' addresses. */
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

    /** Ends once the back office has the planogram. Until then, the photos stay. */
    async uploadImagesToMediaServices(mslId: string, doesComply: boolean, reason: string) {
      const photos = self.selectedPlanGramImagesModel
      // Of the client who is visited now: the visit can end by itself while the photos travel.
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
        // The answer may be lost on the way, or the phone dies before it comes: the same planogram again counts once.
        sync_id: await syncIdOf([envelope.visit_id, mslId, doesComply, reason, photos]),
        geo_tag: { lng: geo_tag.lng, lat: geo_tag.lat },
      })
      if (answer instanceof Error) throw answer
      if (answer.kind !== "ok") throw new Error(answer.kind)

      // That may have taken minutes. Who has closed the application and opened it anew has taken others meanwhile.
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
