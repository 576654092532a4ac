/*
 * Measures saving the answers for one product of a large template against a single SQL update, and
 * pulling that template again against merely parsing it. One answer of the back office is built
 * when the module loads, and the replaced `fetch` gives it to every pull. The pull in `beforeAll`
 * fills the database that both benchmarks then use, so neither works without it. The plain
 * statements and the application write through the same connection.
 */
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { DB } from "../app/database"
import { openDatabase } from "../app/database/engine/database"
import { schemas, schemaVersion } from "../app/database/schemas"
import { RetailExecutionHelper } from "../app/helpers/retail-execution-helper"
import { Environment } from "../app/models/environment"
import { createRootStore } from "../app/models/root-store/root-store"
import { openSqlFile } from "../app/platform/sql/testing"
import { Api } from "../app/services/api"
import { objectId } from "../back-office/table"
import { compare } from "./compare"

const folder = mkdtempSync(join(tmpdir(), "bench-"))
afterAll(() => rmSync(folder, { recursive: true }))

const some = <Item>(count: number, make: (index: number) => Item) =>
  Array.from({ length: count }, (_, index) => make(index))

const template = objectId("templates", 0)
/**
 * A third of the questions are required, counted from the first: 0, 3, 6 and so on up to 39.
 */
const fields = some(40, (index) => ({
  _id: objectId("fields", index),
  type: "String",
  name: `Question ${index}`,
  description: "",
  isArray: false,
  isRequired: index % 3 === 0,
  readOnly: false,
  hidden: false,
  invisible: false,
  show_previous_result: index < 4,
  display_on_home_screen: false,
  sources: [],
}))
/**
 * These are the four with `show_previous_result` set above. They get the presets and previous
 * results in the answer, so the two numbers belong together.
 */
const proposed = fields.slice(0, 4)

/** A template that asks forty things about each of 500 products, as the back office sends it. */
const answer = JSON.stringify({
  data: [
    {
      _id: template,
      name: "Shelf check",
      entries: [{ _id: objectId("entries", 0), source: "product", fields }],
      sources: some(500, (index) => ({
        source_id: objectId("products", index),
        source_name: `Product ${index}`,
        source_local_name: `منتج ${index}`,
        photo: "",
        groups: [],
        presets: proposed.map(({ _id, type }, place) => ({
          _id: objectId("presets", index * 4 + place),
          field: _id,
          template,
          type,
          isArray: false,
          value: ["1.25"],
        })),
        previous_results: proposed.map(({ _id }) => ({
          field: _id,
          result: ["1.20"],
          time: 1_709_373_600_000,
        })),
      })),
      groups: [],
    },
  ],
  next_page_url: null,
})

const sql = openSqlFile(join(folder, "templates.db"))
// As on the phone.
sql.all("PRAGMA journal_mode = WAL")
const helper = new RetailExecutionHelper()
const { retailExecutionStore } = createRootStore(new Environment(new Api()))
// The order matters: the database must be set and `fetch` replaced before the store pulls, or the
// pull would have nowhere to save and would go to the network.
beforeAll(async () => {
  DB.set(openDatabase(sql, { schemas, version: schemaVersion }))
  // Answers at once, so that no network is measured.
  globalThis.fetch = async () => ({ ok: true, headers: new Headers(), text: async () => answer }) as Response
  await retailExecutionStore.syncRetailExecution()
})

compare("saving one of 500 sources with 40 fields", 3, async () => {
  const { sources } = await helper.getTemplateSourcesGroupsAndEntry(template)
  // A source from the middle of the 500. Its values are read once, and each round makes its
  // answers from them, so both sides write entries of the same shape.
  const { _id, values } = sources[250]!
  // Each round stores a new text on both sides: SQLite doesn't write one that hasn't changed.
  const answers = (name: string) => values.map((entry) => ({ ...entry, done: true, name }))
  return {
    // The least that saving can cost: turning the answers into JSON and updating one row in one
    // transaction. Round 4 writes "bare 4" here and "ours 4" below, so neither side finds its own
    // text already stored.
    bare: (round) =>
      sql.transaction(() => {
        sql.run('UPDATE "Sources" SET "values" = ? WHERE _id = ?', [
          JSON.stringify(answers(`bare ${round}`)),
          _id,
        ])
      }),
    ours: (round) =>
      helper.updateSourceRetailExecutionFieldValues(_id, answers(`ours ${round}`)).then(() => {}),
  }
})

compare("pulling templates that haven't changed", 2, () => ({
  // Even a pull that changes nothing has to read the answer, so parsing it is the measure.
  bare: () => void JSON.parse(answer),
  ours: () => retailExecutionStore.syncRetailExecution(),
}))
