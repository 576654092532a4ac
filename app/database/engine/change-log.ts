import type { SqlValue } from "../../platform/sql/types"
import type { Table } from "./tables"
import type { Changes } from "./types"

type Kind = "insertion" | "modification" | "deletion"
type Listener = (changes: Changes) => void

/** Collects the changes of the running transaction in the tables that have listeners. */
export class ChangeLog {
  private readonly listeners = new Map<Table, Set<Listener>>()
  private entries: { table: Table; key: string; kind: Kind }[] = []

  constructor(private readonly reportError: (error: unknown) => void) {}

  isWatched(table: Table) {
    return this.listeners.has(table)
  }

  listen(table: Table, listener: Listener) {
    const listeners = this.listeners.get(table) ?? new Set()
    this.listeners.set(table, listeners.add(listener))
    return () => {
      listeners.delete(listener)
      if (listeners.size === 0) this.listeners.delete(table)
    }
  }

  removeAllListeners() {
    this.listeners.clear()
  }

  add(table: Table, key: SqlValue, kind: Kind) {
    if (this.listeners.has(table)) this.entries.push({ table, key: String(key), kind })
  }

  /** Read this before a part of the work, and pass it to `forget` if the part fails. */
  get length() {
    return this.entries.length
  }

  forget(length: number) {
    this.entries.length = length
  }

  /**
   * Calls the listeners before the writer goes on, so that what they cache of the records is never outdated.
   */
  publish() {
    const entries = this.entries
    if (entries.length === 0) return
    this.entries = []
    const byTable = new Map<Table, Map<string, { wasThere: boolean; isThere: boolean }>>()
    for (const { table, key, kind } of entries) {
      const records = byTable.get(table) ?? new Map()
      const wasThere = records.get(key)?.wasThere ?? kind !== "insertion"
      byTable.set(table, records.set(key, { wasThere, isThere: kind !== "deletion" }))
    }
    for (const [table, records] of byTable) this.tell(table, [...records])
  }

  /** Committed changes were undone. It isn't known which ones, so the listeners get no keys. */
  tellUndone() {
    const changes = { insertions: [], modifications: [], deletions: [] }
    for (const table of this.listeners.keys()) this.call(table, changes)
  }

  private tell(table: Table, records: [string, { wasThere: boolean; isThere: boolean }][]) {
    const keys = (wasThere: boolean, isThere: boolean) =>
      records.filter(([, at]) => at.wasThere === wasThere && at.isThere === isThere).map(([key]) => key)
    const changes = {
      insertions: keys(false, true),
      modifications: keys(true, true),
      deletions: keys(true, false),
    }
    if (Object.values(changes).some((list) => list.length > 0)) this.call(table, changes)
  }

  private call(table: Table, changes: Changes) {
    for (const listener of [...(this.listeners.get(table) ?? [])]) {
      try {
        listener(changes)
      } catch (error) {
        this.reportError(error)
      }
    }
  }
}
