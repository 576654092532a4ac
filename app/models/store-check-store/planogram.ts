import { dropFiles } from "../../helpers/kept-files-helper"
import { UserHelper } from "../../helpers/user-helper"
import { reporting } from "../../utils/failures"
import { activityEnvelope } from "../visit-store/activity-envelope"
import { PhotoLists } from "./photo-lists"

/** Shelves beside the pictures that show how they should look. These are sent at once, or not at all. */
export const Planograms = PhotoLists.actions((self) => {
  /** What a failed submission has brought already, by the photos' addresses. */
  const uploaded = new Map<string, string>()
  /** Its answer may have been lost on the way: the same planogram again must not count twice. */
  let unanswered = { content: "", sync_id: "" }

  const upload = async (photo: string) => {
    const address = uploaded.get(photo) ?? (await self.environment.api.uploadImageToAmmazonS3(photo)).imgUrl
    uploaded.set(photo, address)
    return address
  }

  return {
    /** The addresses of the pictures that show how the shelf should look. */
    getPlanoGram: (mslId: string) => self.following(() => self.environment.api.getPlanoGramModel(mslId)),

    /** Ends once the back office has the planogram. Until then, the photos stay. */
    async uploadImagesToMediaServices(mslId: string, doesComply: boolean, reason: string) {
      const photos = self.selectedPlanGramImagesModel
      const { battery_level, geo_tag, sync_id, ...envelope } = await activityEnvelope(self.rootStore)
      const { user_name } = await new UserHelper().getUser()
      const actual_planogram_imgs: string[] = []
      self.updateActiveUploadIndex(0)
      for (const photo of photos) {
        actual_planogram_imgs.push(await upload(photo))
        self.updateActiveUploadIndex(actual_planogram_imgs.length)
      }

      const planogram = {
        actual_planogram_imgs,
        does_planogram_comply: doesComply,
        planogram_reason: reason,
        msl_id: mslId,
      }
      const content = JSON.stringify([envelope.visit_id, planogram])
      if (unanswered.content !== content) unanswered = { content, sync_id }
      const answer = await self.environment.api.submitPlanoGram({
        ...envelope,
        ...planogram,
        user_name,
        sync_id: unanswered.sync_id,
        geo_tag: { lng: geo_tag.lng, lat: geo_tag.lat },
      })
      if (answer instanceof Error) throw answer
      if (answer.kind !== "ok") throw new Error(answer.kind)

      uploaded.clear()
      self.updateSelectedPlanoGramModel([])
      self.updateActiveUploadIndex(0)
      await reporting("forgetting the photos of a planogram", async () => {
        await self.storePlanoGramModelImages(mslId, [])
        await dropFiles(photos)
      })
    },
  }
})
