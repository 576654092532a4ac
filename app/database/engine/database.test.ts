import { openTestDatabase, sqliteKinds } from "../testing"
import type { Database, RecordOf, ValuesOf } from "./types"

describe.each(sqliteKinds)("on SQLite as on a %s", (kind) => {
  let db: Database
  beforeEach(async () => {
    db = await openTestDatabase(kind)
  })

  const tag = (_id: string, changes: ValuesOf<"Tag"> = {}) => ({ _id, tag: _id, type: "client", ...changes })

  test("a record has every field: what was given, the defaults, empty links and lists", () => {
    db.save("Client", {
      client_id: "c1",
      name: "Al Noor",
      tags: [tag("t2"), tag("t1")],
      financials: { id: "c1" },
    })
    const client = db.get("Client", "c1")

    expect(client).toMatchObject({
      name: "Al Noor",
      email: null,
      distance: 0,
      disabled: false,
      specialities: [],
    })
    expect(client?.tags.map(({ _id, is_selected }) => [_id, is_selected])).toEqual([
      ["t2", false],
      ["t1", false],
    ])
    expect({ ...client }).toEqual(client)
    expect(JSON.parse(JSON.stringify(client)).financials).toEqual({ id: "c1", creditLimit: null })
  })

  test("every type of value comes back as it was written", () => {
    const updatedAt = new Date("2024-03-01T10:00:00Z")
    const client = { _id: 'an "id"', name: "it's", visits: 3, since: updatedAt, isOpen: true, none: null }
    db.save("WorkOrder", { _id: "w1", name: "Repair", status: "open", updatedAt, client })
    db.save("ClientLocation", { _id: "l1", name: "Shop", geoPoint: [35.9, null, -1.25] })
    db.save("SourcesList", { source_id: "s1", source_name: 12 })
    db.save("StartEndTime", { id: "day", startTimes: [1709287200000] })

    expect(db.get("WorkOrder", "w1")).toMatchObject({ updatedAt, client, createdAt: null })
    expect(db.get("ClientLocation", "l1")?.geoPoint).toEqual([35.9, null, -1.25])
    expect(db.get("SourcesList", "s1")?.source_name).toBe(12)
    expect(db.get("StartEndTime", "day")?.startTimes).toEqual([1709287200000])
    expect(db.get("User", "nobody")).toBeUndefined()
  })

  test("a later write changes only what it gives, in the record and in those it links", () => {
    db.save("Client", { client_id: "c1", name: "Al Noor", tags: [tag("t1", { is_selected: true })] })
    const received = { client_id: "c1", email: "a@b.c", name: undefined, tags: [tag("t1")], notAField: 1 }
    db.save("Client", received)
    db.save("Tag", { _id: "t1", disabled: true })

    expect(db.get("Client", "c1")).toMatchObject({ name: "Al Noor", email: "a@b.c" })
    expect(db.get("Client", "c1")?.tags).toEqual([tag("t1", { is_selected: true, disabled: true })])
  })

  test("a record that comes again in the same write takes the later values", () => {
    const job = (changes: ValuesOf<"Job">) => ({ _id: "j", ...changes })
    const category = (_id: string, ...jobs: ValuesOf<"Job">[]) => ({ _id, jobs })
    db.save("JobCategory", category("c1", job({ order: undefined }), job({ description: "Count" })))
    expect(db.get("Job", "j")?.description).toBe("Count")

    const first = category("c1", job({ order: 1 }))
    db.saveAll("Client", [
      { client_id: "1", job_category: [first] },
      { client_id: "2", job_category: [category("c2", job({ order: 2 }))] },
      { client_id: "3", job_category: [first] },
    ])
    expect(db.get("Job", "j")?.order).toBe(1)
  })

  test("a link to a deleted record leaves no trace", () => {
    db.save("Client", { client_id: "c1", tags: [tag("t1"), tag("t2")] })
    db.delete("Tag", "t1")
    expect(db.get("Client", "c1")?.tags.map(({ _id }) => _id)).toEqual(["t2"])
    expect(db.list("Client", "tags.@size == 1").length).toBe(1)
    expect(db.list("Client", "ANY tags.tag != 't2'").length).toBe(0)
  })

  test("a record that was read is only linked when it's given back: what others changed since stays", () => {
    db.save("Client", { client_id: "c1", tags: [tag("t1")] })
    const client = db.get("Client", "c1")!
    const [first] = client.tags
    db.save("Tag", { _id: "t1", is_selected: true })
    first!.tag = "renamed"
    db.save("Visit", { _id: "v", visit_client: client })

    expect(db.get("Visit", "v")?.visit_client?.tags).toEqual([
      tag("t1", { tag: "renamed", is_selected: true, disabled: false }),
    ])
    db.deleteAll("Client")
    expect(db.get("Visit", "v")?.visit_client).toBeNull()
    db.save("Visit", { _id: "v", visit_client: client })
    expect(db.get("Visit", "v")?.visit_client?.client_id).toBe("c1")
  })

  test("a record that was read in a transaction that failed is stored again when it's linked", () => {
    let unstored: RecordOf<"Tag"> | undefined
    const failing = () =>
      db.write(() => {
        db.save("Tag", tag("t1"))
        unstored = db.get("Tag", "t1")
        throw new Error("stop")
      })
    expect(failing).toThrow("stop")
    db.save("Client", { client_id: "c1", tags: [unstored!] })
    expect(db.get("Client", "c1")?.tags).toHaveLength(1)
  })

  test("rules without a key go with the field that holds them", () => {
    const rule = (field_id: string) => ({
      operator: "and",
      conditions: [{ field_id, value: ["a", 1, true] }],
    })
    db.save("Field", { _id: "f1", visibility: rule("x") })
    db.save("Field", { _id: "f1", visibility: rule("y") })
    expect(db.get("Field", "f1")?.visibility?.conditions).toEqual([
      { field_id: "y", operator: null, value: ["a", 1, true] },
    ])
    expect(db.list("Conditions").length).toBe(1)

    db.save("Field", { _id: "f2" })
    db.updateAll("Field", { visibility: rule("z") })
    db.delete("Field", "f1")
    expect(db.get("Field", "f2")?.visibility?.conditions[0]?.field_id).toBe("z")

    db.deleteAll("Field")
    expect([db.list("VisibilityConditions").length, db.list("Conditions").length]).toEqual([0, 0])
  })

  test("a transaction that fails leaves nothing, one that fails inside another only its own part", () => {
    const changes = jest.fn()
    db.onChange("Tag", changes)
    const failing = (id: string) => () =>
      db.write(() => {
        db.save("Tag", tag(id))
        throw new Error("stop")
      })
    expect(failing("t1")).toThrow("stop")
    expect(changes).not.toHaveBeenCalled()

    db.write(() => {
      db.save("Tag", tag("t2"))
      expect(failing("t3")).toThrow("stop")
    })
    expect(db.list("Tag").map(({ _id }) => _id)).toEqual(["t2"])
    expect(changes.mock.calls).toEqual([[{ insertions: ["t2"], modifications: [], deletions: [] }]])
    expect(() => db.write(async () => {})).toThrow("can't wait")
  })

  test("listeners hear once of each transaction, of its outcome alone", () => {
    db.saveAll("Tag", [tag("old"), tag("gone")])
    const changes = jest.fn()
    const stop = db.onChange("Tag", changes)
    db.write(() => {
      db.saveAll("Tag", [tag("new"), tag("short"), tag("old", { disabled: true })])
      db.save("Client", { client_id: "c1", tags: [tag("linked"), tag("new")] })
      db.deleteAll("Tag", "_id IN $0", ["short", "gone"])
    })
    db.save("Client", { client_id: "c1", name: "untouched tags" })
    db.updateAll("Tag", { disabled: false }, "disabled == true")
    stop()
    db.deleteAll("Tag")

    expect(changes.mock.calls).toEqual([
      [{ insertions: ["new", "linked"], modifications: ["old"], deletions: ["gone"] }],
      [{ insertions: [], modifications: ["old"], deletions: [] }],
    ])
  })

  test("takes a code that came as a number, a number that came as a text and a list that didn't come", () => {
    // Back offices don't always send the right types.
    const received = {
      client_id: "c1",
      client_code: 4711,
      latitude: "31.95",
      distance: "350",
      assigned_products: [1, "p2"],
      tags: null,
      lines: null,
    }
    db.save("Client", received as object)
    expect(db.get("Client", "c1")).toMatchObject({
      client_code: "4711",
      latitude: 31.95,
      distance: 350,
      assigned_products: ["1", "p2"],
      tags: [],
      lines: [],
    })
  })

  test.each([
    {
      title: "a wrong type",
      work: () => db.save("Tag", { _id: "t", tag: true as never, type: "" }),
      says: "Tag.tag takes a value of type string, not true",
    },
    {
      title: "an empty value where there must be one",
      work: () => db.save("Tag", tag("t", { tag: null as never })),
      says: "Tag.tag takes a value of type string, not null",
    },
    {
      title: "a missing value in a new record",
      work: () => db.save("Tag", { _id: "t", tag: "x" }),
      says: "Tag.type must be given for a new record",
    },
    {
      title: "a missing key",
      work: () => db.save("Client", { name: "x" }),
      says: "Client.client_id takes a value of type string, not undefined",
    },
    {
      title: "a link to no record",
      work: () => db.save("Client", { client_id: "c", tags: ["t"] as never }),
      says: 'Tag takes records, not "t"',
    },
    {
      title: "an unknown schema",
      work: () => db.get("SalesInventoryVariant" as "Tag", "t"),
      says: 'no schema "SalesInventoryVariant"',
    },
    {
      title: "a malformed query",
      work: () => db.list("Tag", "tag == "),
      says: 'The query "tag == " on Tag: ends too early',
    },
    {
      title: "an unknown field in a query",
      work: () => db.list("Tag", "name == 'x'"),
      says: 'Tag has no field "name"',
    },
    {
      title: "a wrong type in a query",
      work: () => db.list("Tag", "tag == $0", true),
      says: "Tag.tag takes a value of type string, not true",
    },
    {
      title: "a missing argument",
      work: () => db.list("Tag", "tag == $1", "x"),
      says: "$1 of the query is missing",
    },
  ])("$title gives an error that says where", ({ work, says }) => {
    expect(work).toThrow(says)
    expect(db.list("Tag").length).toBe(0)
  })

  test("after the end there is nothing to read", () => {
    db.save("Tag", tag("t1"))
    db.clear()
    expect(db.list("Tag").length).toBe(0)
    db.close()
    expect(db.isClosed).toBe(true)
    expect(() => db.get("Tag", "t1")).toThrow("closed")
  })
})
