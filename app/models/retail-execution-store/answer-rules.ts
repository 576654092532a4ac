type Answered = { readonly _id: string; readonly type?: string | null; readonly value?: unknown }
type Entry<Field> = { readonly uuid: string; readonly fields: readonly Field[] }

/** The entries in which anything is answered, saved for good or as a draft. An empty text is an answer, too. */
export const finalize = <E extends Entry<Answered>>(entries: readonly E[], draft: boolean) => ({
  finalizeEntries: entries
    .filter(({ fields }) => fields.some(({ value }) => value !== null && value !== undefined))
    .map((entry) => ({ ...entry, done: !draft, draft })),
})

export type MissingField = {
  errorReason: "Field required"
  fieldsIndex: number
  entryIndex: number
  fieldsType: string | null | undefined
  fieldsUuid: string
  fieldsValue: unknown
}

/** An answer that was typed and erased again counts as none. */
export const saysNothing = (value: unknown) =>
  value === null || value === undefined || value === "" || (Array.isArray(value) && value.length === 0)

type Checked = Answered & { readonly isRequired: boolean; readonly hidden: boolean }
/** Fields of these types never count as missing. */
const neverMissing: readonly unknown[] = ["UnitofMeasure", "Boolean"]

/** Throws a `MissingField` for the first required field without an answer that its entry shows. */
export const validatingRetailExecutionsFields = (
  entries: readonly Entry<Checked>[],
  hiddenByEntry: readonly (readonly { readonly _id: string }[] | undefined)[],
) => {
  entries.forEach(({ fields, uuid }, entryIndex) => {
    const concealed = new Set(hiddenByEntry[entryIndex]?.map(({ _id }) => _id))
    const fieldsIndex = fields.findIndex(
      ({ _id, type, value, isRequired, hidden }) =>
        isRequired && !hidden && !concealed.has(_id) && !neverMissing.includes(type) && saysNothing(value),
    )
    const field = fields[fieldsIndex]
    if (!field) return
    throw {
      errorReason: "Field required",
      fieldsIndex,
      entryIndex,
      fieldsType: field.type,
      fieldsUuid: uuid,
      fieldsValue: field.value,
    } satisfies MissingField
  })
}

type Source = { readonly source_name?: string | null; readonly values?: { readonly length: number } | null }
export type EmptySource = { sourceName: string; sourceIndex: number }

/** Throws an `EmptySource` for the first source without values. */
export const validatingRetailExecutionsAllSources = (sources: readonly Source[]) => {
  const sourceIndex = sources.findIndex(({ values }) => !values?.length)
  const empty = sources[sourceIndex]
  if (empty) throw { sourceName: empty.source_name ?? "", sourceIndex } satisfies EmptySource
}
