import { env } from "../../../env"
import { PreferencesHelper } from "../../../helpers/preferences-helper"
import { isRefusal } from "../../../platform/own-answer"
import { dataAddressOf } from "../../../utils/kept-files"
import { extraMsFor } from "../../../utils/time-limit"
import { type LocalFile, storeFile, type UploadProgress } from "../media-upload"
import { AssignedProductMedia } from "../models/forms"
import { MediaStorageModel, type ReceivedMedia, serializeMedia } from "../models/media"
import { getGeneralApiProblem } from "../problem"
import {
  type Connection,
  call,
  list,
  ok,
  type Progress,
  rethrowWrapped,
  serverMessage,
  throwMessage,
} from "../runner"
import { CURRENT_USER_ID } from "../transport/addresses"
import { API_VERSION } from "../transport/headers"
import { sendRequest } from "../transport/http-client"
import { UploadError } from "../upload-error"

/** Pictures and files: what the phone uploads, and the files about products. */
export const mediaCalls = {
  /** Uploads a picture that is on this phone, and returns its public address. */
  uploadImage: (_api: Connection, image: string) => uploadPicture(image, ownNamespace),

  /** The same for pictures of shelves, which can have a namespace of their own. */
  uploadImageToAmmazonS3: (_api: Connection, image: string) =>
    uploadPicture(image, () => env.STORE_CHECK_NAMESPACE || ownNamespace()),

  async addMediaStorage(api: Connection, file: LocalFile, progress?: UploadProgress) {
    try {
      return await storeFile(api, file, progress)
    } catch (error) {
      return rethrowWrapped(error)
    }
  },

  fetchMediaStorage: list({
    request: (progress?: Progress) => ({
      path: "/media-storage",
      query: { page: 1, per_page: 50, populatedKeys: ["media"] },
      timeout: 120_000,
      progress,
    }),
    item: (media: ReceivedMedia) => new MediaStorageModel(serializeMedia(media)),
    answer: (mediaStorage) => ok({ mediaStorage }),
    onProblem: throwMessage("Error in response fetch media storage"),
    onError: rethrowWrapped,
  }),

  getMedia: list({
    request: () => ({
      path: `/media?per_page=100&page=1&repID=${CURRENT_USER_ID}`,
      timeout: 120_000,
      laterTimeout: null,
    }),
    item: (media: object) => AssignedProductMedia.from(media),
    answer: (media) => ok({ media }),
    onLaterProblem: throwMessage("error in response products media"),
    onError: rethrowWrapped,
  }),

  postAssignedMediaClick: call({
    request: (click: object) => ({ method: "post", path: "/clicks", body: click }),
  }),
}

const ownNamespace = () => new PreferencesHelper().getAdapterUser("namespace")

/** The media service isn't part of the back office: it gets neither the token nor the usual headers. */
async function uploadPicture(address: string, namespace: () => string | Promise<string | null | undefined>) {
  const image = await dataAddressOf(address)
  const response = await sendRequest({
    method: "post",
    url: `${env.MEDIA_URL}/v1/media/images/upload`,
    data: { image },
    headers: {
      accept: "application/json",
      "x-name-space": (await namespace()) ?? undefined,
      "x-api-version": API_VERSION,
    },
    timeout: 130_000 + extraMsFor(image.length),
  })
  const { ok: isGood, status = 0, data } = response
  const isRefused = isRefusal(status, data) && "refused"
  const { temporary } = getGeneralApiProblem(response)
  if (!isGood)
    throw new UploadError(serverMessage(response), isRefused || (temporary && "unreached") || undefined)
  const { photo } = (data ?? {}) as { photo?: string }
  if (!photo) throw new UploadError("The media service gave no address", data ? "refused" : "failed")
  return ok({ imgUrl: photo })
}
