import { types } from "mobx-state-tree"
import { BeforeAfterHelper, type PhotoList, removeBeforeAfter } from "../../helpers/before-after-helper"
import { dropFiles } from "../../helpers/kept-files-helper"
import { unselectTags } from "../../helpers/tags-helper"
import { translate } from "../../i18n"
import { reportError } from "../../platform/crash-reporter"
import { reporting } from "../../utils/failures"
import type { KeptPhoto } from "../../utils/kept-files"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"
import type { photoEnvelope } from "../visit-store/activity-envelope"
import { recordActivity } from "../visit-store/record-activity"

type Draft = Readonly<Record<PhotoList, readonly KeptPhoto[]>> & {
  /** When the first photo was taken before the work; 0 while there is none. */
  readonly start_photo_time: number
  /** When the photos after the work changed last. */
  readonly end_photo_time: number
  readonly caption: string
}

const emptyDraft: Draft = {
  start_media: [],
  end_media: [],
  start_photo_time: 0,
  end_photo_time: 0,
  caption: "",
}

/** Photos of a place before the work and after it. The task is stored in records, so that it survives a restart. */
export const BeforeAfterStoreModel = storeModel("BeforeAfterStore")
  .props({ beforeAfterData: types.frozen<Draft>(emptyDraft) })
  .actions((self) => setters(self, { updateBeforeAfterData: "beforeAfterData" }))
  .actions((self) => {
    const stored = new BeforeAfterHelper()
    const change = (changes: Partial<Draft>) =>
      self.updateBeforeAfterData({ ...self.beforeAfterData, ...changes })

    /** The work starts with the first photo before it, and ends with the last change of the photos after it. */
    const stamped = (list: PhotoList) => {
      if (list === "end_media") return { end_photo_time: Date.now() }
      return { start_photo_time: self.beforeAfterData.start_photo_time || Date.now() }
    }
    const load = () =>
      self.following(async () => {
        const draft = await stored.getFromBeforeAfter()
        if (!draft) return self.updateBeforeAfterData(emptyDraft)
        self.updateBeforeAfterData({
          ...(await stored.getAllMedia()),
          start_photo_time: draft.start_photo_time ?? 0,
          end_photo_time: draft.end_photo_time ?? 0,
          caption: draft.caption,
        })
      })
    /**
     * Shows the change before it is stored, so that the next press finds it. If storing fails, shows the stored state
     * again and throws.
     */
    const keep = async (place: string, changes: Partial<Draft>, write: () => Promise<unknown>) => {
      change(changes)
      try {
        await write()
      } catch (error) {
        reportError(`error in ${place}`, error)
        await load().catch(() => {})
        throw error
      }
    }

    return {
      getBeforeAfterDataFromRealm: load,

      updateBeforeAfterStoreByKey(key: "caption", value: string) {
        const changes = { [key]: value }
        return keep("updateBeforeAfterStoreByKey", changes, () => stored.addOrUpdateBeforeAfter(changes))
      },

      addMediaToBeforeAfter(photo: KeptPhoto, list: PhotoList) {
        const times = stamped(list)
        const photos = [...self.beforeAfterData[list], photo]
        return keep("addMediaToBeforeAfter", { ...times, [list]: photos }, () =>
          stored.addMedia(photo, list, times),
        )
      },

      async deleteMedia(id: string, list: PhotoList) {
        const times = list === "end_media" ? stamped(list) : {}
        const photos = self.beforeAfterData[list]
        const left = photos.filter((photo) => photo._id !== id)
        await keep("deleteMedia", { ...times, [list]: left }, () => stored.deleteMediaById(id, times))
        await dropFiles(photos.filter((photo) => photo._id === id).map(({ uri }) => uri))
      },

      async dicardCurrentBeforeAfter() {
        self.updateBeforeAfterData(emptyDraft)
        await stored.clearBeforeAfterData()
      },
    }
  })
  .actions((self) => ({
    /** Completes once the task is in the queue. If it can't be stored, it fails and the task stays as it is. */
    async submitBeforeAfter(envelope: Awaited<ReturnType<typeof photoEnvelope>>) {
      // Submit the stored task: the screen may show something else.
      await self.getBeforeAfterDataFromRealm()
      const { start_media, end_media, start_photo_time, end_photo_time, caption } = self.beforeAfterData
      if (start_media.length === 0 || end_media.length === 0)
        throw new Error(translate("beforeAfterScreen.emptyBeforeAfterProblem"))
      const named = (photos: readonly KeptPhoto[]) => photos.map(({ _id }) => ({ _id, done: false }))
      try {
        await recordActivity(self.rootStore, {
          type: "before_after",
          path: "activity-task",
          body: {
            ...envelope,
            start_time: start_photo_time,
            end_time: end_photo_time,
            caption,
            start_media: named(start_media),
            end_media: named(end_media),
          },
          files: [...start_media, ...end_media],
          alongside(db) {
            removeBeforeAfter(db)
            unselectTags(db, "photo")
          },
        })
      } catch (error) {
        reportError("error in submitBeforeAfter", error)
        throw error
      }
      self.updateBeforeAfterData(emptyDraft)
      await reporting("showing the selected tags", self.rootStore.tagStore.getSelectedTags)
    },
  }))
