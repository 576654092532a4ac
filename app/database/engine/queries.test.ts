import { until } from "../../utils/testing"
import { openTestDatabase, sqliteKinds } from "../testing"
import type { Database, QueryArguments } from "./types"

describe.each(sqliteKinds)("on SQLite as on a %s", (kind) => {
  let db: Database
  beforeAll(async () => {
    db = await openTestDatabase(kind)
    const category = (_id: string, name: string) => ({ _id, name })
    const product = (_id: string, name: string) => ({ _id, name, createdAt: "", updatedAt: "", active: true })
    db.saveAll("Product", [
      { ...product("p1", "Green tea"), position: 2, category: category("hot", "Hot drinks"), barcode: "50%" },
      {
        ...product("p2", "GREEN apple"),
        position: 1,
        category: category("fruit", "Fruit"),
        measureunit_family: ["box"],
      },
      {
        ...product("p3", "Coffee [dark]"),
        active: false,
        position: 2,
        category: category("hot", "Hot drinks"),
      },
      {
        ...product("p4", "شاي أخضر"),
        barcode: null,
        position: 3,
        measureunit_family: ["box", 'a "big" one'],
      },
    ])
    const variant = { name: "", default: true, disabled: false, price: 5, product: "" }
    db.save("Product", {
      _id: "p1",
      variants: [
        { ...variant, _id: "v1", sku: "S1" },
        { ...variant, _id: "v2", price: 9 },
      ],
    })
    db.save("Product", { _id: "p2", variants: [{ ...variant, _id: "v3", disabled: true }] })
  })

  const names = (query?: string, ...args: QueryArguments) =>
    db.list("Product", query, ...args).map(({ _id }) => _id)

  test.each<[query: string, args: QueryArguments, found: string[]]>([
    ["", [], ["p1", "p2", "p3", "p4"]],
    ["TRUEPREDICATE", [], ["p1", "p2", "p3", "p4"]],
    ["active == false", [], ["p3"]],
    ["active = true && position != 2", [], ["p2", "p4"]],
    ["position >= $0 AND position < $1", [2, 3], ["p1", "p3"]],
    ["position < $0 AND position != 1.5", [2.5], ["p1", "p2", "p3"]],
    ["_id == 'p1' or _id == \"p2\" and position > 1", [], ["p1"]],
    ["(_id == 'p1' || _id == 'p2') and position <= 1", [], ["p2"]],
    ["NOT (active == true AND position == 2)", [], ["p2", "p3", "p4"]],
    ["!(category.name == 'Fruit')", [], ["p1", "p3", "p4"]],
    ["barcode == null", [], ["p4"]],
    ["barcode != null && barcode != ''", [], ["p1"]],
    ["name LIKE[c] $0", ["*green*"], ["p1", "p2"]],
    ["name LIKE $0", ["*en tea"], ["p1"]],
    ["name LIKE[c] 'g????_*'", [], []],
    ["name LIKE 'Gr?en*'", [], ["p1"]],
    ["name CONTAINS $0", ["GREEN"], ["p2"]],
    ["name CONTAINS[c] $0", ["[DARK]"], ["p3"]],
    ["name CONTAINS '[dark]'", [], ["p3"]],
    ["name CONTAINS '*'", [], []],
    ["barcode CONTAINS[c] '%'", [], ["p1"]],
    ["name BEGINSWITH[c] 'green' AND name ENDSWITH 'tea'", [], ["p1"]],
    ["name ==[c] 'green TEA'", [], ["p1"]],
    ["name CONTAINS $0", ["أخضر"], ["p4"]],
    ["name == $0", ["' OR 1=1 --"], []],
    ["_id IN $0", [["p4", "p1", "p9"]], ["p1", "p4"]],
    ["_id IN {'p2', $0}", ["p3"], ["p2", "p3"]],
    ["NOT _id IN $0", [[]], ["p1", "p2", "p3", "p4"]],
    ["category._id == $0", ["hot"], ["p1", "p3"]],
    ["category.name BEGINSWITH 'Hot' AND active == true", [], ["p1"]],
    ["category == null", [], ["p4"]],
    ["ANY variants.price > 5", [], ["p1"]],
    ["ANY variants._id IN $0", [["v3", "v1"]], ["p1", "p2"]],
    ["ANY variants._id == $0", ["v2"], ["p1"]],
    ["variants.disabled == true", [], ["p2"]],
    ["variants.@size > 1 || variants.@count == 0", [], ["p1", "p3", "p4"]],
    ["ANY measureunit_family = $0", ['a "big" one'], ["p4"]],
    ["$0 IN measureunit_family", ["box"], ["p2", "p4"]],
    ["TRUEPREDICATE SORT(position DESC, name ASC)", [], ["p4", "p3", "p1", "p2"]],
    ["active == true sort(position asc) LIMIT(2)", [], ["p2", "p1"]],
    ["SORT(category.name ASC) LIMIT($0)", [2], ["p4", "p2"]],
    ["position > 0 DISTINCT(position)", [], ["p1", "p2", "p4"]],
    ["SORT(name ASC) DISTINCT(position)", [], ["p3", "p2", "p4"]],
  ])("%s", (query, args, found) => {
    expect(names(query, ...args)).toEqual(found)
  })

  test("a dictionary is searched by its names", () => {
    db.saveAll("WorkOrder", [
      { _id: "w1", name: "", status: "", client: { _id: "c1", visits: 2 } },
      { _id: "w2", name: "", status: "" },
    ])
    const found = (query: string, ...args: QueryArguments) =>
      db.list("WorkOrder", query, ...args).map(({ _id }) => _id)
    expect(found("client._id == $0", "c1")).toEqual(["w1"])
    expect(found("client.visits < 3")).toEqual(["w1"])
    expect(found("client._id == null")).toEqual(["w2"])
  })

  test("a list is live, reads what it is asked for, and can be narrowed and sorted further", () => {
    const tags = db.list("Tag", "disabled == false")
    const tag = (_id: string) => ({ _id, tag: _id, type: "client" })
    db.saveAll("Tag", ["b", "a", "c"].map(tag))

    expect([tags.length, tags[0]?._id, tags.at(-1)?._id, tags[7]]).toEqual([3, "b", "c", undefined])
    expect(tags.slice(1).map(({ _id }) => _id)).toEqual(["a", "c"])
    expect(tags.slice(-2, -1).map(({ _id }) => _id)).toEqual(["a"])
    expect(tags.sorted("tag", true).map(({ _id }) => _id)).toEqual(["c", "b", "a"])
    expect(tags.filtered("tag > 'a' LIMIT(1)").filtered("tag == 'c'").length).toBe(0)
    expect(tags.sorted("tag").filtered("tag != 'b'").toArray()).toEqual([
      { ...tag("a"), disabled: false, is_selected: false },
      { ...tag("c"), disabled: false, is_selected: false },
    ])
    expect(tags.filtered("tag != 'b'").filtered("DISTINCT(type)").length).toBe(1)
    expect(JSON.stringify(db.select("Tag", ["tag"], "tag == $0", "a"))).toBe('[{"tag":"a"}]')

    db.deleteAll("Tag", "SORT(tag ASC) LIMIT(2)")
    expect(tags.map(({ _id }) => _id)).toEqual(["c"])
  })

  test("whoever goes through a long list while changing it misses nothing", () => {
    db.saveAll(
      "Creator",
      Array.from({ length: 450 }, (_, index) => ({ _id: String(index), name: "new" })),
    )
    let count = 0
    for (const { _id } of db.list("Creator", "name == 'new'")) {
      db.save("Creator", { _id, name: "seen" })
      count++
    }
    expect(count).toBe(450)
    expect(db.list("Creator", "name == 'new'").length).toBe(0)
  })

  describe("a search in the texts of clients", () => {
    const fields = [
      "name",
      "cell_phone",
      "phone",
      "client_code",
      "formatted_address",
      "email",
      "comment",
      "city",
    ]
    const anyField = [...fields, "state", "tax_number", "contact_name"]
      .map((field) => `${field} LIKE[c] $0`)
      .join(" OR ")
    const search = (text: string, query = `disabled == false AND (${anyField})`, ...args: QueryArguments) =>
      db.list("Client", query, `*${text}*`, ...args).map(({ client_id }) => client_id)

    beforeEach(() => {
      db.clear()
      db.saveAll("Client", [
        { client_id: "1", name: "Al Noor Market", city: "Amman", distance: 9 },
        {
          client_id: "2",
          name: null,
          email: "noor@example.com",
          distance: 5,
          tags: [{ _id: "t", tag: "", type: "" }],
        },
        { client_id: "3", name: "مركز النور", city: "AMMAN", disabled: true },
        { client_id: "4", name: "ÉCLAIR", comment: "50% off", distance: 7 },
      ])
    })

    test.each<[text: string, found: string[]]>([
      ["noor", ["1", "2"]],
      ["NOOR M", ["1"]],
      ["amman", ["1"]],
      ["arketamman", []],
      ["n*r", ["1", "2"]],
      ["50%", ["4"]],
      ["éclair", ["4"]],
      ["", ["1", "2", "4"]],
    ])("%j", (text, found) => {
      expect(search(text)).toEqual(found)
    })

    test("finds a name that stands alone, and takes a separator in a text for a part of it", () => {
      db.save("Client", { client_id: "6", name: "Sama \u001e\u001f Dairy" })
      db.save("Client", { client_id: "7", name: "Samaher" })
      expect(search("sama", "name LIKE[c] $0")).toEqual(["6", "7"])
      expect(search("dairy", "name LIKE[c] $0")).toEqual(["6"])
      expect(search("samaher")).toEqual(["7"])
      expect(search("\u001e")).toEqual(["6"])
      db.deleteAll("Client", "client_id IN $0", ["6", "7"])
    })

    test("follows every write, and keeps to the other conditions and the order", () => {
      expect(search("noor", `(${anyField}) SORT(distance ASC)`)).toEqual(["2", "1"])
      expect(search("noor", `(${anyField}) AND ANY tags._id IN $1`, ["t"])).toEqual(["2"])
      expect(search("noor", "name LIKE[c] $0")).toEqual(["1"])
      expect(db.list("Client", `(${anyField}) LIMIT(1)`, "*noor*").length).toBe(1)

      db.save("Client", { client_id: "4", city: "Noor City" })
      db.save("Client", { client_id: "5", contact_name: "Noora" })
      db.delete("Client", "1")
      expect(search("noor")).toEqual(["2", "4", "5"])
      expect(() =>
        db.write(() => {
          db.save("Client", { client_id: "4", city: "Zarqa" })
          expect(search("noor")).toEqual(["2", "5"])
          throw new Error("stop")
        }),
      ).toThrow("stop")
      expect(search("noor")).toEqual(["2", "4", "5"])
      db.save("Client", { client_id: "no texts" })
      expect(search("noor")).toEqual(["2", "4", "5"])
      db.updateAll("Client", { contact_name: "Noor" })
      expect(search("noor")).toEqual(["2", "4", "5", "no texts"])
      expect(search("noor", anyField)).toEqual(["2", "3", "4", "5", "no texts"])
    })

    test("doesn't wait until the texts of many clients are read", async () => {
      const many = Array.from({ length: 4000 }, (_, index) => ({
        client_id: `m${index}`,
        name: `Shop ${index}`,
      }))
      db.saveAll("Client", many)
      expect(search("p 399")).toHaveLength(11)
      db.save("Client", { client_id: "m7", name: "p 399 É" })
      expect(search("p 399")).toHaveLength(12)
      // Only the search in memory knows the lower case of this letter.
      await until(() => `${search("p 399 é")}` === "m7")
    })
  })
})
