import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { DB } from "../app/database"
import { openDatabase } from "../app/database/engine/database"
import { schemas, schemaVersion } from "../app/database/schemas"
import { RetailExecutionHelper } from "../app/helpers/retail-execution-helper"
import { openSqlFile } from "../app/platform/sql/testing"
import { compare } from "./compare"

const folder = mkdtempSync(join(tmpdir(), "bench-"))
afterAll(() => rmSync(folder, { recursive: true }))

const some = <Item>(count: number, make: (index: number) => Item) =>
  Array.from({ length: count }, (_, index) => make(index))

/** A template that asks forty things about each of 500 products, as the back office sends it. */
const answer = JSON.stringify([
  {
    _id: "template",
    name: "Shelf check",
    entries: [
      {
        _id: "entry",
        fields: some(40, (index) => ({
          _id: `field ${index}`,
          type: "String",
          name: `Question ${index}`,
          description: "",
          isRequired: index % 3 === 0,
          sources: [],
        })),
      },
    ],
    sources: some(500, (index) => ({
      _id: `source ${index}`,
      source_id: `product ${index}`,
      source_name: `Product ${index}`,
      source_local_name: `منتج ${index}`,
      template_id: "template",
      index,
      photo: "",
      groups: [],
      presets: some(4, (field) => ({
        _id: `preset ${index} ${field}`,
        field: `field ${field}`,
        template: "template",
        value: '["1.25"]',
      })),
      previous_results: some(4, (field) => ({
        _id: `result ${index} ${field} ${Math.random()}`,
        field: `field ${field}`,
        result: '["1.20"]',
        time: 1,
      })),
    })),
    groups: [],
  },
])

const sql = openSqlFile(join(folder, "templates.db"))
// As on the phone.
sql.all("PRAGMA journal_mode = WAL")
const helper = new RetailExecutionHelper()
const pull = () => helper.insertOrUpdateRetailExecution(JSON.parse(answer))
beforeAll(async () => {
  DB.set(openDatabase(sql, { schemas, version: schemaVersion }))
  await pull()
})

compare("saving one of 500 sources with 40 fields", 3, async () => {
  const { sources } = await helper.getTemplateSourcesGroupsAndEntry("template")
  const { _id, values } = sources[250]!
  // No two alike: a text that is there already costs SQLite nothing, and both sides store in turns.
  const answers = (name: string) => values.map((entry) => ({ ...entry, done: true, name }))
  return {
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
  bare: () => void JSON.parse(answer),
  ours: () => pull().then(() => {}),
}))
