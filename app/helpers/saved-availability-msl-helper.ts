import type { Database, RecordOf, ValuesOf } from "../database/engine/types"
import { database, written } from "../database/records"
import { generateUUID } from "../utils/ids"
import { attempt } from "./attempt"
import { isWritten } from "./is-written"

const listed = ["_id", "name", "is_completed", "availability_taking_method"] as const
/** A must-stock list without its products. */
export type SavedMslCategory = Pick<RecordOf<"SavedAvailabilityMsl">, (typeof listed)[number]>

/** Marks a list as answered, as part of a transaction. */
export const completeCategory = (db: Database, _id: string) => {
  // The visit may have ended meanwhile, and its lists with it.
  if (db.get("SavedAvailabilityMsl", _id)) db.save("SavedAvailabilityMsl", { _id, is_completed: true })
}

/** The compliance answers of a photo list before a submit. */
export const nothingSaid = { does_comply: null, compliance_reason: null }

/** Deletes the photos of a photo list and its compliance answers, as part of a transaction. */
export const emptyPhotoList = (db: Database, id: string) =>
  db.save("PlanoGram", { id, planoGramImages: [], ...nothingSaid })

/** A client's list with an answer for each product: the given one, or else the list's default. */
const toAnswer = (category: ValuesOf<"AvailabilityMsl">, answers?: ReadonlyMap<string, boolean | null>) => ({
  ...category,
  product_ids: category.product_ids?.map((product) => ({
    ...product,
    created_id: generateUUID(),
    is_available: answers?.get(`${category._id} ${product._id}`) ?? category.products_on_by_default ?? false,
  })),
})

/** The must-stock lists as they are answered in the running visit. Holds no state: make one where you need it. */
export class SavedAvailabilityMslHelper {
  /** Replaces the lists of the running visit. Answers that weren't submitted yet stay. */
  storeAvailabilityMsl(categories: readonly ValuesOf<"AvailabilityMsl">[]) {
    return isWritten((db) => {
      const open = db.list("SavedAvailabilityMsl", "is_completed != true").slice()
      const answers = new Map(
        open.flatMap((list) => list.product_ids.map((it) => [`${list._id} ${it._id}`, it.is_available])),
      )
      db.deleteAll("SavedAvailabilityMsl")
      db.deleteAll("SavedAvailabilityMslProduct")
      db.saveAll(
        "SavedAvailabilityMsl",
        categories.map((category) => toAnswer(category, answers)),
      )
    })
  }

  /**
   * Adds the lists that the client was given since the visit began. The others stay as they are: the
   * representative may be answering them.
   */
  addNewLists(categories: readonly ValuesOf<"AvailabilityMsl">[]) {
    return isWritten((db) => {
      const added = categories.filter(({ _id }) => !db.get("SavedAvailabilityMsl", _id ?? ""))
      db.saveAll(
        "SavedAvailabilityMsl",
        added.map((category) => toAnswer(category)),
      )
    })
  }

  getAvailabilityMslCategories(): Promise<SavedMslCategory[]> {
    return attempt(() => database().select("SavedAvailabilityMsl", listed).toArray(), [])
  }

  /** With an id: only that list, if the visit has it. */
  getShelfShares(mslId?: string) {
    return this.rows(mslId, ({ shelf_share_total }) => ({
      shelf_share_total_length: String(shelf_share_total ?? 0),
      shelf_share_length: "",
    }))
  }

  getSecondaryDisplays(mslId?: string) {
    return this.rows(mslId, () => ({ secondary_count: "" }))
  }

  getCheckoutDisplays(mslId?: string) {
    return this.rows(mslId, () => ({ checkout_count: "" }))
  }

  /** A row for each list, with its measurements still empty. */
  private rows<Fields>(
    mslId: string | undefined,
    fieldsOf: (category: Pick<RecordOf<"SavedAvailabilityMsl">, "shelf_share_total">) => Fields,
  ) {
    return attempt(
      () =>
        database()
          .select("SavedAvailabilityMsl", ["_id", "name", "shelf_share_total"])
          .toArray()
          .filter(({ _id }) => mslId === undefined || _id === mslId)
          .map((category) => ({ _id: category._id, name: category.name, ...fieldsOf(category) })),
      [],
    )
  }

  async storePlanoGramImages(list: ValuesOf<"PlanoGram">) {
    await written((db) => db.save("PlanoGram", list))
    return true
  }

  /** Moves photos of the same shelf that were stored under another key. */
  async joinPlanoGramImages(from: string, into: string) {
    const [joined, images] = [await this.getPlanoGramImages(into), await this.getPlanoGramImages(from)]
    if (images.length === 0) return
    await written((db) => {
      db.save("PlanoGram", { id: into, planoGramImages: [...joined, ...images] })
      emptyPhotoList(db, from)
    })
  }

  /** The compliance answers that were submitted with the stored photos. Without photos, the defaults. */
  getComplianceSaid(id: string) {
    const list = database().get("PlanoGram", id)
    if (!list?.planoGramImages.length) return { doesComply: false, reason: "" }
    return { doesComply: list.does_comply ?? false, reason: list.compliance_reason ?? "" }
  }

  async getPlanoGramImages(id: string) {
    return [...(database().get("PlanoGram", id)?.planoGramImages ?? [])]
  }
}
