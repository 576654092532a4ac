import type { Database, QueryArguments, ValuesOf } from "../database/engine/types"
import { database, storeReceived, written } from "../database/records"
import { missing } from "../utils/missing"
import { sought } from "../utils/text"

const find = async (query?: string, ...values: QueryArguments) =>
  database()
    .select("Tag", ["_id", "tag", "type", "disabled", "is_selected"], query, ...values)
    .slice()

/** Disabled tags stay on older records, but can't be selected any more. */
const inUse = "disabled != true"

/** Takes the tags of a type out of the selection, as part of a transaction. */
export const unselectTags = (db: Database, type: string) =>
  db.updateAll("Tag", { is_selected: false }, "type == $0", type)

/** The tags of clients, areas and photos, with the representative's selection. Holds no state: make one where you need it. */
export class TagsHelper {
  getAllTags() {
    return find()
  }

  getTags(type: string) {
    return find(`${inUse} AND type == $0`, type)
  }

  getSelectedTags() {
    return find(`${inUse} AND is_selected == true`)
  }

  filterTags(text: string, type: string) {
    const query = `${inUse} AND type == $0 AND (tag LIKE[c] $1 OR tag LIKE[c] $2)`
    return find(query, type, `*${text}*`, `*${sought(text)}*`)
  }

  filterClientsTags(text: string, type: string) {
    return this.filterTags(text, type)
  }

  async getTagById(id: string) {
    return database().get("Tag", id)
  }

  /** Received tags don't contain the selection, so the stored one stays. */
  updateTags(tags: readonly ValuesOf<"Tag">[]) {
    return storeReceived("Tag", tags)
  }

  /** Selects the tag, or takes it out of the selection. */
  updateTag(_id: string) {
    return written((db) => {
      const tag = db.get("Tag", _id)
      if (!tag) throw missing("tag")
      db.save("Tag", { _id, is_selected: !tag.is_selected })
    })
  }

  resetTagsByType(type: string) {
    return written((db) => unselectTags(db, type))
  }
}
