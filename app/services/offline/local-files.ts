import { formFieldTypes } from "../../utils/form-answers"
import { isMongoId } from "../../utils/ids"
import { isLocalPicture } from "../../utils/kept-files"

/** A request's body, or any object in it. */
export type Body = { [field: string]: unknown }

/** Names a file that waits for its upload. One that an older version stored may also hold the content. */
export type FileReference = Body & { _id?: string }

/** A place in a body that refers to a file which is only on the phone. */
export type Place = {
  /** A reference, or the address of a picture. */
  readonly file: FileReference | string
  /** Whether the picture shows a shelf. A company can store these pictures separately. */
  readonly isOfShelf?: boolean
  /** Whether the file's content can be sent instead if its upload is refused. A picture's always can. */
  readonly canBeText?: boolean
  /** Replaces the file: with its uploaded id or address, its content, or a reference with an error. */
  put(value: unknown): void
}

export const isObject = (value: unknown): value is Body =>
  typeof value === "object" && value !== null && !Array.isArray(value)
/** The objects in a list, or among the values of an object. */
export const objectsIn = (value: unknown): Body[] => Object.values(value ?? {}).filter(isObject)

const isWaiting = (value: unknown): value is FileReference => isObject(value) && !isMongoId(value._id)

const placesIn = (holder: unknown, isLocal: (value: unknown, name: string) => value is Place["file"]) =>
  typeof holder !== "object" || holder === null
    ? []
    : Object.entries(holder).flatMap(([name, file]): Place[] =>
        isLocal(file, name) ? [{ file, put: (value) => void Reflect.set(holder, name, value) }] : [],
      )

const pictureIn = (holder: Body, field: string) =>
  placesIn(holder, (value, name): value is string => name === field && isLocalPicture(value))

export const inLists = (names: readonly string[]) => (body: Body) =>
  names.flatMap((name) => placesIn(body[name], isWaiting))

export const inCustomFields = (body: Body) =>
  placesIn(body.customFields, (value): value is FileReference => isWaiting(value) && value.type === "media")

/** The fields of a store check stand in the results of its first entry, by source and division. */
export const storeCheckSources = (body: Body) => objectsIn(objectsIn(body.entries)[0]?.results)

export const inStoreCheck = (body: Body) =>
  storeCheckSources(body)
    .flatMap(({ divisions }) => objectsIn(divisions))
    .flatMap(({ fields }) => objectsIn(fields))
    .flatMap(({ type, value }) => (type === "Media" ? placesIn(value, isWaiting) : []))

export const inForm = (body: Body) =>
  objectsIn(body.results)
    .filter(({ type }) => type === formFieldTypes.photo || type === formFieldTypes.signature)
    .flatMap((answer) => pictureIn(answer, "value"))

export const inAudit = (body: Body) =>
  objectsIn(body.audits)
    .flatMap(({ inventories }) => objectsIn(inventories))
    .flatMap((inventory) => pictureIn(inventory, "photo"))

export const inAvailability = (body: Body) =>
  placesIn(body.photos, isLocalPicture).map((place) => ({ ...place, isOfShelf: true }))

/** An invoice holds its signature as base64 text. The back office also takes it in this form. */
export const inInvoice = (body: Body): Place[] => {
  const signature = body.signatureResult
  if (!isObject(signature) || signature.type !== "base64" || !signature.value) return []
  const file = { uri: signature.value, name: "signature", type: "image/png" }
  const put = (value: unknown) => {
    if (isObject(value)) return
    const isStored = isMongoId(value)
    body.signature = isStored ? value : null
    body.signatureResult = { value, type: isStored ? "id" : "base64" }
  }
  return [{ file, put, canBeText: true }]
}
