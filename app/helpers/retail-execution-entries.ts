import type { RecordOf } from "../database/engine/types"
import { generateUUID, isMongoId } from "../utils/ids"
import type { KeptPhoto } from "../utils/kept-files"

/** A field with its answer, whose form depends on the field's type. */
export type EntryField = Omit<Readonly<RecordOf<"Field">>, "value"> & {
  readonly value?: unknown
  /** Whether its pictures are those that the back office proposed. */
  readonly isPreset?: boolean
}
/** The fields from which each new answer is made. */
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

/** Fills in the values that the back office proposes, except in entries that the representative has saved. */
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

/** A photo taken on this phone. Stored answers hold only its id. */
type NewPhoto = Partial<KeptPhoto> & { readonly _id: string }
const isNewPhoto = (photo: unknown): photo is NewPhoto => {
  const { _id } = Object(photo)
  return typeof _id === "string" && !isMongoId(_id)
}

/** The photos of a field that are only on this phone. Those that the back office proposed are left out. */
export const newPhotosOf = ({
  type,
  value,
  isPreset,
}: Pick<EntryField, "type" | "value" | "isPreset">): readonly NewPhoto[] =>
  type === "Media" && !isPreset ? [value ?? []].flat().filter(isNewPhoto) : []
