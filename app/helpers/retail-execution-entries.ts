import type { RecordOf } from "../database/engine/types"
import { generateUUID, isMongoId } from "../utils/ids"
import type { KeptPhoto } from "../utils/kept-files"

/** A field with its answer, in the form that its type has. */
export type EntryField = Omit<Readonly<RecordOf<"Field">>, "value"> & {
  readonly value?: unknown
  /** Whether the back office has proposed its pictures. */
  readonly isPreset?: boolean
}
/** The pattern of every answer. */
export type EntryDefinition = Omit<Readonly<RecordOf<"Entries">>, "fields"> & {
  readonly fields: readonly EntryField[]
}
export type Entry = EntryDefinition & {
  readonly uuid: string
  readonly done: boolean
  /** Absent in an entry that was never saved. */
  readonly draft?: boolean
}

export type Preset = Pick<Readonly<RecordOf<"Preset">>, "field" | "isArray" | "type"> & {
  readonly value: unknown
}

export const freshEntry = (definition: EntryDefinition): Entry => ({
  ...definition,
  uuid: generateUUID(),
  done: false,
})

/** A list that is stored as text. */
export const listIn = (text: unknown): unknown => (typeof text === "string" ? JSON.parse(text || "[]") : text)

const filled = (field: EntryField, preset: Preset): EntryField => {
  const value = listIn(preset.value)
  const isWhole = preset.isArray || field.type === "Image" || field.type === "Media"
  if (!isWhole) return { ...field, value: Array.isArray(value) ? value[0] : value }
  const isPreset = (preset.isArray ? preset.type : field.type) === "Media"
  return { ...field, value, ...(isPreset && { isPreset }) }
}

/** Fills in what the back office proposes. Whatever somebody has saved stays as it is. */
export const setPresetsInFields = (
  entries: readonly Entry[],
  presets: readonly Preset[],
): readonly Entry[] => {
  if (presets.length === 0) return entries
  const presetOf = new Map(presets.map((preset) => [preset.field, preset]))
  const fill = (field: EntryField) => {
    const preset = presetOf.get(field._id)
    return preset ? filled(field, preset) : field
  }
  return entries.map((entry) =>
    entry.done || entry.draft ? entry : { ...entry, fields: entry.fields.map(fill) },
  )
}

/** Once it is stored, an answer only names it. */
type NewPhoto = Partial<KeptPhoto> & { readonly _id: string }
const isNewPhoto = (photo: unknown): photo is NewPhoto => {
  const { _id } = Object(photo)
  return typeof _id === "string" && !isMongoId(_id)
}

/** The photos of a field that are only on this phone. What the back office has proposed is its own. */
export const newPhotosOf = ({
  type,
  value,
  isPreset,
}: Pick<EntryField, "type" | "value" | "isPreset">): readonly NewPhoto[] =>
  type === "Media" && !isPreset ? [value ?? []].flat().filter(isNewPhoto) : []
