import { ar } from "./ar"
import { en } from "./en"
import { currentLanguage, type Language } from "./language"

type Table = { [name: string]: string | Table }
type KeysOf<Part> = {
  [Name in keyof Part & string]: Part[Name] extends string ? Name : `${Name}.${KeysOf<Part[Name]>}`
}[keyof Part & string]

/** A section and a key, as "common.cancel". */
export type TxKey = KeysOf<typeof en>
export type TxValues = Record<string, string | number>

const tables: Record<Language, Table> = { en, ar }

const find = (table: Table, key: string) => {
  const found = key
    .split(".")
    .reduce<Table | string | undefined>(
      (part, name) => (typeof part === "object" ? part[name] : undefined),
      table,
    )
  return typeof found === "string" ? found : undefined
}

// A cache: lists and text fields ask for the same few texts again and again.
const known = { en: new Map<string, string | undefined>(), ar: new Map<string, string | undefined>() }

const textOf = (key: string) => {
  const language = currentLanguage()
  const texts = known[language]
  if (!texts.has(key)) texts.set(key, find(tables[language], key) ?? find(en, key))
  return texts.get(key)
}

/**
 * The text of a key in the current language, with each {{name}} filled from the values.
 * A key that is built from data needs a `defaultValue`, for data without a text of its own.
 */
export function translate(key: TxKey, values?: TxValues): string
export function translate(key: TxKey | "" | null | undefined, values?: TxValues): string | null
export function translate(key: string, values: TxValues & { defaultValue: string }): string | null
export function translate(key: string | null | undefined, values?: TxValues) {
  if (!key) return null
  const text = textOf(key)
  if (text === undefined) return `${values?.defaultValue ?? key}`
  return values ? text.replace(/{{(\w+)}}/g, (_, name: string) => `${values[name] ?? ""}`) : text
}

export const translateWithVars = translate

/** A label and its value with one blank between them: some labels already end with one. */
export const labelled = (label: TxKey, value: string | number) => `${translate(label).trimEnd()} ${value}`
