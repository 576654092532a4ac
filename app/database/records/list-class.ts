import type { Database, RecordList, RecordOf, SchemaName, ValuesOf } from "../engine/types"
import { Collection, database, written } from "./collection"

/**
 * Makes the class for a list that is pulled. A pull brings only the records that changed; the others stay.
 *
 * The list is all records of its schema. A record that links them would have to be written again, with a
 * hundred thousand links, for one new price.
 */
export const listClass = <List extends SchemaName, Item extends SchemaName>(listName: List, itemName: Item) =>
  class extends Collection<List> {
    readonly #items: readonly ValuesOf<Item>[]

    constructor(items: readonly ValuesOf<Item>[] = []) {
      super(listName)
      this.#items = items
    }

    /** Saves inside the caller's transaction. */
    save(db: Database) {
      db.saveAll(itemName, this.#items)
    }

    updateRealm() {
      return written((db) => this.save(db))
    }

    /** Rejects with undefined when there are none, as before the first pull. */
    async storedItems(): Promise<RecordList<RecordOf<Item>>> {
      const items = database().list(itemName)
      return items.length > 0 ? items : Promise.reject()
    }
  }
