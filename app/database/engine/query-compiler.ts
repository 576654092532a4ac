import { madeOnce } from "../../platform/sql/made-once"
import type { SqlValue } from "../../platform/sql/types"
import { searchedTexts } from "./indexes"
import { type Condition, type Operand, type Operator, parseQuery } from "./query-parser"
import { type Column, quoted, type Table, wrongValue } from "./tables"
import { hasSeparator } from "./text-search"
import type { QueryArgument } from "./types"
import { codecs } from "./values"

type Arguments = readonly (QueryArgument | readonly QueryArgument[])[]
/** Makes the value that is bound for one "?" of the statement. */
type Binding = (given: Arguments) => SqlValue

/** A condition on the table, whose alias is "t". */
type Where = { where: string; bindings: Binding[] }
export type CompiledQuery = Where & {
  /** Of several records with the same values in these fields, only the first is returned. */
  distinct: string
  order: string
  limit?: Binding
  /** Set if the search in memory can answer a part of the query. */
  search?: TextCondition & { others: Where }
}
type TextCondition = {
  /** Returns undefined if the pattern asks for more than a text anywhere in the field. */
  textOf(given: Arguments): string | undefined
  inFirstOnly: boolean
}

/** The end of a path: its SQL expression, and how to write values that are compared with it. */
type Target = { sql: string; write(value: unknown): SqlValue }

const argumentOf = (operand: Operand, given: Arguments): unknown => {
  if (operand.kind === "literal") return operand.value
  if (operand.kind === "list") return operand.items.map((item) => argumentOf(item, given))
  const value = given[operand.index]
  if (value === undefined) throw new Error(`The argument $${operand.index} of the query is missing`)
  return value
}

// In a pattern, "*" stands for any run of characters and "?" for any one; everything else is only itself.
const likePattern = (text: string) =>
  text
    .replace(/[\\%_]/g, "\\$&")
    .replaceAll("*", "%")
    .replaceAll("?", "_")
const globPattern = (text: string) => text.replaceAll("[", "[[]")
const plainLike = (text: string) => text.replace(/[\\%_]/g, "\\$&")
const plainGlob = (text: string) => text.replace(/[[*?]/g, "[$&]")
const around: Partial<Record<Operator, [before: string, after: string]>> = {
  contains: ["*", "*"],
  beginswith: ["", "*"],
  endswith: ["*", ""],
}

const lengthOf = (column: Column, sql: string) => {
  if (!column.isList) return `length(${sql})`
  if (column.kind === "value") return `ifnull(json_array_length(${sql}), 0)`
  const { target } = column
  // Links to deleted records don't count.
  return `(SELECT count(*) FROM json_each(${sql}) i, ${target.sql} r WHERE r.${target.linkedBy} = i.value)`
}

/** For comparisons without a fixed type: keys, lengths, and "mixed" values. */
const writeScalar =
  (table: Table, column: Column) =>
  (value: unknown): SqlValue => {
    if (value === null || typeof value === "string" || typeof value === "number") return value
    if (typeof value === "boolean") return Number(value)
    throw wrongValue(table, column.name, "is compared with single values", value)
  }

class Compiler {
  readonly bindings: Binding[] = []
  private aliases = 0

  constructor(private readonly table: Table) {}

  private bind(binding: Binding) {
    this.bindings.push(binding)
    return "?"
  }

  condition(condition: Condition): string {
    switch (condition.kind) {
      case "constant":
        return condition.value ? "TRUE" : "FALSE"
      // A comparison with an empty field is neither true nor false for SQL; here it is false.
      case "not":
        return `NOT ifnull(${this.condition(condition.item)}, FALSE)`
      case "comparison":
        return this.comparison(condition)
      default:
        if (condition.items.length === 0) return "TRUE"
        return `(${condition.items.map((item) => this.condition(item)).join(condition.kind === "and" ? " AND " : " OR ")})`
    }
  }

  private comparison({ path, operator, ignoresCase, operand }: Condition & { kind: "comparison" }) {
    return this.follow(this.table, path, ({ sql, write }) => {
      switch (operator) {
        case "=":
        case "!=":
          if (ignoresCase) return this.pattern(sql, "like", operand, plainLike, operator === "!=")
          return `${sql} IS ${operator === "!=" ? "NOT " : ""}${this.bind((given) => write(argumentOf(operand, given)))}`
        case "in":
          return `${sql} IN (SELECT value FROM json_each(${this.bind((given) => {
            const values = argumentOf(operand, given)
            if (!Array.isArray(values)) throw new Error(`IN needs a list of values for ${path.join(".")}`)
            return JSON.stringify(values.map(write))
          })}))`
        case "like":
          return ignoresCase
            ? this.pattern(sql, "like", operand, likePattern)
            : this.pattern(sql, "glob", operand, globPattern)
        case "contains":
        case "beginswith":
        case "endswith": {
          const [before, after] = around[operator] ?? ["", ""]
          return ignoresCase
            ? this.pattern(
                sql,
                "like",
                operand,
                (part) => likePattern(before) + plainLike(part) + likePattern(after),
              )
            : this.pattern(sql, "glob", operand, (part) => before + plainGlob(part) + after)
        }
        default:
          return `${sql} ${operator} ${this.bind((given) => write(argumentOf(operand, given)))}`
      }
    })
  }

  private pattern(
    sql: string,
    kind: "like" | "glob",
    operand: Operand,
    patternOf: (text: string) => string,
    isNot = false,
  ) {
    const value = this.bind((given) => {
      const text = argumentOf(operand, given)
      return text === null ? null : patternOf(String(text))
    })
    const match = kind === "like" ? `${sql} LIKE ${value} ESCAPE '\\'` : `${sql} GLOB ${value}`
    return isNot ? `NOT ifnull(${match}, FALSE)` : match
  }

  /** Follows a path through links and lists to the test at its end. Of a list, one element must pass. */
  follow(table: Table, path: readonly string[], test: (target: Target) => string): string {
    const [name = "", ...rest] = path
    return this.step(table, "t", name, rest, test)
  }

  private step(
    table: Table,
    alias: string,
    name: string,
    rest: string[],
    test: (target: Target) => string,
  ): string {
    const column = table.byName.get(name)
    if (!column) throw new Error(`${table.name} has no field "${name}"`)
    const sql = `${alias}.${column.sql}`
    const [following = "", ...afterwards] = rest

    if (/^@(size|count)$/.test(following)) {
      return test({ sql: lengthOf(column, sql), write: writeScalar(table, column) })
    }
    if (column.isList) {
      const item = `i${++this.aliases}`
      return `EXISTS (SELECT 1 FROM json_each(${sql}) ${item} WHERE ${this.reach(table, column, `${item}.value`, following, afterwards, test)})`
    }
    return this.reach(table, column, sql, following, afterwards, test)
  }

  /** Continues from one value: the end of the path, a link to follow, or a name in a dictionary. */
  private reach(
    table: Table,
    column: Column,
    sql: string,
    following: string,
    rest: string[],
    test: (target: Target) => string,
  ): string {
    const write = writeScalar(table, column)
    if (column.kind === "value") {
      if (column.type === "dictionary" && following) {
        return test({ sql: `(${sql} ->> '$.${quoted([following, ...rest].join("."))}')`, write })
      }
      if (following) throw new Error(`${table.name}.${column.name} has no field "${following}"`)
      if (column.type !== "mixed") return test({ sql, write: column.writeCompared })
      return test({ sql: column.isList ? sql : `(${sql} ->> '$')`, write })
    }

    const { target } = column
    // The link is the key: no need to look the record up.
    if (!following || following === target.key?.name) return test({ sql, write })
    const alias = `r${++this.aliases}`
    const found = `FROM ${target.sql} ${alias} WHERE ${alias}.${target.linkedBy} = ${sql}`
    if (column.isList || target.byName.get(following)?.isList)
      return `EXISTS (SELECT 1 ${found} AND ${this.step(target, alias, following, rest, test)})`
    return this.step(target, alias, following, rest, (inner) =>
      test({ ...inner, sql: `(SELECT ${inner.sql} ${found})` }),
    )
  }

  sql(path: readonly string[]) {
    return this.follow(this.table, path, ({ sql }) => sql)
  }
}

/** Recognises the condition that any searched field, or the first one alone, contains a text. */
const textCondition = (table: Table, condition: Condition): TextCondition | undefined => {
  const searched = searchedTexts[table.name]
  const [one, ...more] = condition.kind === "or" ? condition.items : [condition]
  if (!searched || one?.kind !== "comparison" || !one.ignoresCase) return undefined
  const { operator, operand } = one
  if (operator !== "like" && operator !== "contains") return undefined

  const isAlike = (other: Condition) => JSON.stringify({ ...other, path: one.path }) === JSON.stringify(one)
  const fields = [one, ...more].map((item) => (item.kind === "comparison" ? item.path.join(".") : ""))
  const inFirstOnly = fields.length === 1 && fields[0] === searched[0]
  const inAll = fields.length === searched.length && searched.every((name) => fields.includes(name))
  if (!more.every(isAlike) || !(inFirstOnly || inAll)) return undefined

  const textOf = (given: Arguments) => {
    const pattern = String(argumentOf(operand, given) ?? "").toLowerCase()
    const text = operator === "contains" ? pattern : /^\*([^*?]+)\*$/.exec(pattern)?.[1]
    return text && !hasSeparator(text) ? text : undefined
  }
  return { textOf, inFirstOnly }
}

const searchIn = (table: Table, condition: Condition): CompiledQuery["search"] => {
  const items = condition.kind === "and" ? condition.items : [condition]
  for (const item of items) {
    const search = textCondition(table, item)
    if (!search) continue
    const compiler = new Compiler(table)
    const where = compiler.condition({ kind: "and", items: items.filter((other) => other !== item) })
    return { ...search, others: { where, bindings: compiler.bindings } }
  }
  return undefined
}

const compile = (table: Table, text: string): CompiledQuery => {
  try {
    const { condition, sorts, distinct, limit } = parseQuery(text)
    const compiler = new Compiler(table)
    return {
      where: compiler.condition(condition),
      bindings: compiler.bindings,
      distinct: distinct.map((path) => compiler.sql(path)).join(", "),
      search: distinct.length > 0 ? undefined : searchIn(table, condition),
      order: sorts
        .map(({ path, descending }) => `${compiler.sql(path)}${descending ? " DESC" : ""}, `)
        .join(""),
      limit: limit && ((given) => codecs.int.write(argumentOf(limit, given)) ?? null),
    }
  } catch (error) {
    throw new Error(
      `The query "${text}" on ${table.name}: ${error instanceof Error ? error.message : String(error)}`,
      { cause: error },
    )
  }
}

const compiled = madeOnce((table: Table) => madeOnce((text: string) => compile(table, text)))

/** Turns a query text into SQL, once. Its values are bound when it runs; none becomes part of the statement. */
export const compileQuery = (table: Table, text: string) => compiled(table)(text)
