import type { Database, RecordList, RecordOf, SchemaName, ValuesOf } from "../engine/types"
import { Collection, database, written } from "./collection"

/**
 * The class of a list that pulls add to: each pull brings only what changed, and what it doesn't mention stays.
 *
 * So the list is all records of its kind. One that links them would have to be written again, with a hundred thousand
 * links, for one new price.
 */
export const listClass = <List extends SchemaName, Item extends SchemaName>(listName: List, itemName: Item) =>
  class extends Collection<List> {
    readonly #items: readonly ValuesOf<Item>[]

    constructor(items: readonly ValuesOf<Item>[] = []) {
      super(listName)
      this.#items = items
    }

    /** As part of a transaction. */
    save(db: Database) {
      db.saveAll(itemName, this.#items)
    }

    updateRealm() {
      return written((db) => this.save(db))
    }

    /** Fails without a reason when there are none, as before the first pull. */
    async storedItems(): Promise<RecordList<RecordOf<Item>>> {
      const items = database().list(itemName)
      return items.length > 0 ? items : Promise.reject()
    }
  }
