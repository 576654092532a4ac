import { SavedJobHelper } from "../../helpers/saved-job-helper"
import { TagsHelper } from "../../helpers/tags-helper"
import { getUserData } from "../../helpers/user-data"
import { translate } from "../../i18n"
import { getBatteryLevel } from "../../utils/device"
import { generateSyncId } from "../../utils/ids"
import type { getJobNavigationParams } from "../job-store/visit-jobs"
import type { RootStore } from "../root-store/root-store"
import type { CurrentVisit } from "./visit-state"

type Client = NonNullable<CurrentVisit["visitClient"]>

/** Who did something in a visit, for whom, when and where. */
export type ActivityEnvelope = {
  geo_tag: { lat: number; lng: number }
  client: string
  client_name: string
  /** The client's tags. Some activities send tags of their own instead. */
  tags: Client["tags"]
  visit_id: string
  user?: string | null
  user_name?: string | null
  sync_id: string
  /** The moment of the activity, in milliseconds. */
  time: number
  /** In percent. */
  battery_level: number
}

type Job = ReturnType<typeof getJobNavigationParams>["request"]
/** The fields about the visit's job for which an activity was done. All are left out without a job. */
type JobFields = Partial<Job> & {
  /** In milliseconds as text, 0 when the job was never opened. */
  job_start_time?: string | number
  job_end_time?: string
}

/** The fields that every write about a visit has beside its own content. */
export const envelopeOf = async (
  { mapStore }: RootStore,
  { visitId, visitClient }: CurrentVisit,
): Promise<ActivityEnvelope> => {
  if (!visitId || !visitClient) throw new Error(translate("activitiesTab.noVisitFound"))
  // Read time and position first: the battery level and the records can take a while.
  const time = Date.now()
  const { latitude: lat, longitude: lng } = mapStore.myLocation
  const battery_level = await getBatteryLevel()
  const { userId, userName } = await getUserData({ getUserId: true, getUserName: true })
  return {
    geo_tag: { lat, lng },
    client: visitClient.id,
    client_name: visitClient.name,
    tags: visitClient.tags,
    visit_id: visitId,
    user: userId,
    user_name: userName,
    sync_id: generateSyncId(),
    time,
    battery_level,
  }
}

/** For an activity of the running visit. Takes the `request` of `getJobNavigationParams`. Fails without a visit. */
export const activityEnvelope = async (
  stores: RootStore,
  { job, job_id, job_category_id }: Partial<Job> = {},
): Promise<ActivityEnvelope & JobFields> => {
  const envelope = await envelopeOf(stores, stores.visitStore.currentVisitData)
  if (!job) return envelope
  const job_start_time = (await new SavedJobHelper().getStartTimeForJob(job_id ?? "")) ?? 0
  return { ...envelope, job, job_id, job_category_id, job_start_time, job_end_time: String(envelope.time) }
}

/**
 * For photos, with all selected tags. Throws if no photo tag is selected, unless the photo is for a job, the
 * representative may skip the tag, or the phone has no photo tags.
 */
export const photoEnvelope = async (stores: RootStore, job?: Partial<Job>) => {
  const { representativeStore, tagStore } = stores
  const tags = [...tagStore.selectedTags]
  const isEnough =
    job?.job ||
    representativeStore.repData.permissions.repCanSkipPhotoTag ||
    tags.some(({ type }) => type === "photo") ||
    (await new TagsHelper().getTags("photo")).length === 0
  if (!isEnough) throw new Error(translate("beforeAfterScreen.skipPhotoTagsError"))
  return { ...(await activityEnvelope(stores, job)), tags }
}
