import type { Database, RecordList, RecordOf, SchemaName, ValuesOf } from "../engine/types"
import { Collection, database, written } from "./collection"

/**
 * The class of a list that pulls add to: each pull brings only what changed, and what it doesn't mention stays.
 *
 * So the list is all records of its kind. The list's own record only tells that there was a pull: to keep its links
 * would mean to write a hundred thousand of them again for one new price.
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
      // Every list has the key "id", as this one does.
      db.save(listName as "PricesList", { id: listName })
    }

    updateRealm() {
      return written((db) => this.save(db))
    }

    /** Fails without a reason when there was no pull yet. */
    async storedItems(): Promise<RecordList<RecordOf<Item>>> {
      const db = database()
      return db.get(listName, listName) ? db.list(itemName) : Promise.reject()
    }
  }
