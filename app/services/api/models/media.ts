import { each, model, received } from "./response-model"

/** What the phone keeps of a stored file. */
export type SerializedMedia = {
  _id: string
  contentType?: string | null
  media_type?: string | null
  mime_type?: string
  publicUrl?: string
  createdAt?: string | null
}
export type MediaWithThumbnail = SerializedMedia & { thumbnail?: SerializedMedia | null }

/** A stored file as the back office describes it, with its smaller renditions, which are files too. */
export type ReceivedMedia = SerializedMedia & {
  ContentType?: string | null
  thumbnails?: (ReceivedMedia | null)[] | null
}

export const serializeMedia = (media: ReceivedMedia): SerializedMedia => ({
  _id: media._id,
  contentType: media.contentType || media.ContentType,
  media_type: media.media_type,
  mime_type: media.mime_type,
  publicUrl: media.publicUrl,
  createdAt: media.createdAt,
})

type ChooseThumbnail = (media: ReceivedMedia) => ReceivedMedia | null | undefined

// The third rendition is the one that fits a card on the phone.
const third: ChooseThumbnail = ({ thumbnails }) => thumbnails?.[2]
export const thirdOrItself: ChooseThumbnail = (media) => third(media) ?? media
export const firstOrNone: ChooseThumbnail = ({ thumbnails }) => thumbnails?.[0]
export const secondOrFirst: ChooseThumbnail = ({ thumbnails }) => thumbnails?.[1] ?? thumbnails?.[0]

function withThumbnail(media: ReceivedMedia, choose: ChooseThumbnail): MediaWithThumbnail {
  const thumbnail = choose(media)
  return { ...serializeMedia(media), ...(thumbnail && { thumbnail: serializeMedia(thumbnail) }) }
}

export const coverPhoto = (cover: ReceivedMedia | null | undefined) =>
  cover ? withThumbnail(cover, thirdOrItself) : null

export const mediaList = (files: (ReceivedMedia | null)[] | null | undefined, choose: ChooseThumbnail) =>
  // A file that was deleted since leaves an empty place.
  (files ?? []).filter((media) => media !== null).map((media) => withThumbnail(media, choose))

/** The address of a picture, small where there is a small one. */
export const imageAddress = (media: ReceivedMedia | null | undefined, otherwise?: string | null) =>
  (media && (third(media)?.publicUrl || media.publicUrl)) || otherwise

export class MediaStorageModel extends model({
  _id: received<string>(),
  ...each(received<string | undefined>(), "mime_type", "publicUrl"),
  ...each(received<string | null | undefined>(), "contentType", "media_type", "createdAt"),
}) {}
