/** A value of a condition: written in the query, or "$0", "$1" … for an argument. */
export type Operand =
  | { kind: "literal"; value: string | number | boolean | null }
  | { kind: "argument"; index: number }
  | { kind: "list"; items: Operand[] }

/**
 * The spellings "==" and "<>" don't appear here, because the parser turns them into "=" and "!="
 * first.
 */
export type Operator =
  "=" | "!=" | "<" | "<=" | ">" | ">=" | "in" | "like" | "contains" | "beginswith" | "endswith"

/**
 * The path always names the field, even if the query has the value on the left. The compiler looks
 * at `ignoresCase` only for "=", "!=" and the text operators; "in" and the orderings give the same
 * SQL with or without it.
 */
export type Condition =
  | { kind: "and" | "or"; items: Condition[] }
  | { kind: "not"; item: Condition }
  | { kind: "constant"; value: boolean }
  | { kind: "comparison"; path: string[]; operator: Operator; ignoresCase: boolean; operand: Operand }

export type Sort = { path: string[]; descending: boolean }
/**
 * The condition is always there: a query without one gets the constant true. Sorts apply in the
 * order of the array, the first one being the strongest.
 */
export type Query = { condition: Condition; sorts: Sort[]; distinct: string[][]; limit?: Operand }

/**
 * It is sticky, so each match must begin where the last one ended. The order of the signs matters:
 * "==" comes before "=" and "<=" before "<", or a sign of two characters would be read as two
 * tokens. A dotted path such as "items.@count" is a single word.
 */
const token =
  /\s*(?:(?<argument>\$\d+)|(?<text>"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*')|(?<number>-?\d+(?:\.\d+)?)|(?<word>@?[a-z_]\w*(?:\.@?[a-z_]\w*)*)|(?<sign>&&|\|\||==|!=|<>|<=|>=|\[c\]|[=<>!(){},]))/iy

const signs: Record<string, Operator> = {
  "=": "=",
  "==": "=",
  "!=": "!=",
  "<>": "!=",
  "<": "<",
  "<=": "<=",
  ">": ">",
  ">=": ">=",
  in: "in",
  like: "like",
  contains: "contains",
  beginswith: "beginswith",
  endswith: "endswith",
}
/** The operator for the same comparison with its two sides swapped. */
const mirrored: Partial<Record<Operator, Operator>> = {
  "=": "=",
  "!=": "!=",
  "<": ">",
  "<=": ">=",
  ">": "<",
  ">=": "<=",
  in: "=", // a value in a list: one of its elements equals it
}
const constants: Record<string, string | number | boolean | null> = {
  true: true,
  false: false,
  null: null,
  nil: null,
}

type Token = { kind: string; text: string }

const tokensOf = (query: string) => {
  const tokens: Token[] = []
  // The expression is shared by all calls and keeps its position, which a finished query leaves
  // near its end. Without the reset, the next query would be read from there.
  token.lastIndex = 0
  while (query.slice(token.lastIndex).trim()) {
    const start = token.lastIndex
    // Just one named group takes part in a match, and its name becomes the kind of the token.
    const [kind, text] =
      Object.entries(token.exec(query)?.groups ?? {}).find(([, found]) => found !== undefined) ?? []
    if (kind === undefined || text === undefined)
      throw new Error(`can't be read from "${query.slice(start).trim()}" on`)
    tokens.push({ kind, text })
  }
  return tokens
}

/** Parses a query text. For a malformed one, the error says what is wrong with it. */
export const parseQuery = (query: string): Query => {
  const tokens = tokensOf(query)
  let position = 0

  const peek = () => tokens[position]
  const next = () => {
    const found = tokens[position++]
    if (!found) throw new Error("ends too early")
    return found
  }
  // Quoted texts keep their quotes in the token, so the value "and" in quotes is not taken for the
  // word.
  const isNext = (...texts: string[]) => texts.includes(peek()?.text.toLowerCase() ?? "")
  const take = (...texts: string[]) => isNext(...texts) && next() !== undefined
  const expect = (text: string) => {
    const found = next()
    if (found.text !== text) throw new Error(`has "${found.text}" where "${text}" belongs`)
  }
  // The bracket is part of the test, so a field may still be called "limit": in "limit = 3" the
  // word starts a comparison.
  const isClause = () => isNext("sort", "distinct", "limit") && tokens[position + 1]?.text === "("

  const path = () => {
    const found = next()
    if (found.kind !== "word") throw new Error(`has "${found.text}" where a field belongs`)
    return found.text.split(".")
  }

  const operand = (): Operand => {
    const { kind, text } = next()
    if (kind === "argument") return { kind, index: Number(text.slice(1)) }
    if (kind === "number") return { kind: "literal", value: Number(text) }
    if (kind === "text") return { kind: "literal", value: text.slice(1, -1).replace(/\\(.)/g, "$1") }
    if (text === "{") {
      const items: Operand[] = []
      // "{}" gives an empty list. After a comma a value must follow, so "{1,}" fails at the
      // closing brace.
      while (!take("}")) {
        if (items.length > 0) expect(",")
        items.push(operand())
      }
      return { kind: "list", items }
    }
    const constant = constants[text.toLowerCase()]
    if (constant === undefined) throw new Error(`has "${text}" where a value belongs`)
    return { kind: "literal", value: constant }
  }

  const comparison = (): Condition => {
    if (take("truepredicate")) return { kind: "constant", value: true }
    if (take("falsepredicate")) return { kind: "constant", value: false }
    take("any", "some")
    // A word is a field unless it is a constant: "true = active" begins with a value, "active =
    // true" with a path.
    const startsWithField =
      peek()?.kind === "word" && constants[peek()?.text.toLowerCase() ?? ""] === undefined
    const left = startsWithField ? path() : operand()
    const sign = next().text
    const operator = signs[sign.toLowerCase()]
    if (!operator) throw new Error(`has "${sign}" where a comparison belongs`)
    const ignoresCase = take("[c]")
    if (Array.isArray(left))
      return { kind: "comparison", path: left, operator, ignoresCase, operand: operand() }

    // The value came first, so the comparison is turned round: "5 < age" becomes age > 5, and "'x'
    // in tags" becomes tags = 'x'. The text operators have no mirrored form and need their field
    // on the left.
    const turned = mirrored[operator]
    if (!turned) throw new Error(`needs a field before "${sign}"`)
    take("any", "some")
    return { kind: "comparison", path: path(), operator: turned, ignoresCase, operand: left }
  }

  // "not" takes only the next single condition: "not a = 1 and b = 2" negates just the first
  // comparison. A bracket starts again at the weakest level, "or".
  const single = (): Condition => {
    if (take("not", "!")) return { kind: "not", item: single() }
    if (!take("(")) return comparison()
    const inner = either()
    expect(")")
    return inner
  }
  const joined =
    (kind: "and" | "or", part: () => Condition, ...words: string[]) =>
    () => {
      const items = [part()]
      while (take(...words)) items.push(part())
      // A lone part is returned without a group around it, so a plain comparison reaches the
      // compiler as a comparison.
      return items.length === 1 ? items[0]! : { kind, items }
    }
  const both = joined("and", single, "and", "&&")
  // As "or" is built from "and" groups, "a = 1 or b = 2 and c = 3" is read as a = 1 or (b = 2 and
  // c = 3).
  const either: () => Condition = joined("or", both, "or", "||")

  const result: Query = { condition: { kind: "constant", value: true }, sorts: [], distinct: [] }
  if (tokens.length > 0 && !isClause()) result.condition = either()
  while (isClause()) {
    const clause = next().text.toLowerCase()
    expect("(")
    do {
      if (clause === "limit") result.limit = operand()
      else if (clause === "distinct") result.distinct.push(path())
      else {
        const field = path()
        const descending = take("desc", "descending")
        if (!descending) take("asc", "ascending")
        result.sorts.push({ path: field, descending })
      }
    } while (take(","))
    expect(")")
  }
  // Tokens left over here fit neither the condition nor a clause, as the second comparison in "a =
  // 1 b = 2".
  if (peek()) throw new Error(`has "${peek()?.text}" too much`)
  return result
}
