import { observable, runInAction } from "mobx"
import type { Answers, BasicField } from "../../../components/fields"
import type { RootStore } from "../../../models"
import {
  finalize,
  type MissingField,
  saysNothing,
  validatingRetailExecutionsFields,
} from "../../../models/retail-execution-store/answer-rules"
import { doublePresses } from "../../../utils/double-press"
import { generateUUID } from "../../../utils/ids"
import { a2e, plainNumber } from "../../../utils/money"
import { canShowConditionField } from "./visibility"

export type Source = RootStore["retailExecutionStore"]["sources"][number]
export type Entry = Source["values"][number]
type EntryField = Entry["fields"][number]

/** A field of one entry. Fields of other entries can have the same id. */
export type SheetField = BasicField &
  Pick<EntryField, "_id" | "visibility"> & { readonly definition: EntryField }
export type Card = { readonly entry: Entry; readonly fields: readonly SheetField[] }

/** The types of fields that can be shown as read-only. */
const lockable: readonly unknown[] = ["Text", "String", "Number", "Media"]
const isAnswerable = ({ type, sources }: EntryField) =>
  type === "List" ? sources.length > 0 : [...lockable, "Boolean", "Date"].includes(type)
const isAsked = ({ hidden, invisible }: EntryField) => !hidden && !invisible

const sheetField = (definition: EntryField): SheetField => {
  const { _id, visibility, name, type, description, isRequired, isPreset } = definition
  const readOnly = lockable.includes(type) && (definition.readOnly || isPreset)
  return {
    _id,
    visibility,
    definition,
    name: name ?? "",
    type: type ?? "",
    description,
    // A required field that can't be answered would keep its entry from ever being saved.
    required: isRequired && !readOnly && isAnswerable(definition),
    isStarFirst: true,
    readOnly,
  }
}

/** Converts typed text to the form that the back office reads. */
const typed: Readonly<Record<string, (text: string) => string>> = {
  Text: a2e,
  String: a2e,
  Number: plainNumber,
}

/** The entries of one source while they are being filled in. The store gets them only when they are saved. */
export class OpenEntries implements Answers<SheetField> {
  private readonly values = observable.map<SheetField, unknown>([], { deep: false })
  private readonly state = observable<{ cards: readonly Card[]; missing?: SheetField }>(
    { cards: [], missing: undefined },
    {},
    { deep: false },
  )

  constructor(
    /** The fields of an empty entry, from which each new one is made. */
    private readonly blueprint: Omit<Entry, "uuid" | "done" | "draft">,
    entries: readonly Entry[],
  ) {
    // Only the first entry still has its hidden fields: the others were made from it without them.
    entries.forEach((entry, index) => {
      this.add(index > 0 ? entry : { ...entry, fields: entry.fields.filter(isAsked) })
    })
  }

  get cards() {
    return this.state.cards
  }

  valueOf(field: SheetField) {
    return this.values.get(field)
  }

  write(field: SheetField, answer: unknown) {
    const value = typeof answer === "string" ? (typed[field.type]?.(answer) ?? answer) : answer
    runInAction(() => this.values.set(field, value))
  }

  /** Whether the field is shown. In its conditions, a hidden field counts as not answered. */
  isShown(
    field: SheetField,
    { fields }: Pick<Card, "fields">,
    known = new Map<SheetField, boolean>(),
  ): boolean {
    const others = fields.filter((other) => other !== field)
    return canShowConditionField(field, others, (other) => {
      // Cached: if each question depends on all before it, the work would double with every question.
      const isShown = known.get(other) ?? this.isShown(other, { fields: others }, known)
      known.set(other, isShown)
      return isShown ? this.valueOf(other) : null
    })
  }

  /** Whether this field has kept the entries from being saved. */
  isMissing(field: SheetField) {
    return this.state.missing === field
  }

  private add(entry: Entry) {
    const fields = entry.fields.map(sheetField)
    runInAction(() => {
      for (const field of fields) this.values.set(field, field.definition.value)
      this.state.cards = [...this.state.cards, { entry, fields }]
    })
  }

  private fresh(): Entry {
    const fields = this.blueprint.fields.filter(isAsked)
    return { ...this.blueprint, fields, uuid: generateUUID(), done: false }
  }

  /** Adds an entry with the fields of the first one, without its answers. */
  addEntry() {
    const first = this.cards[0]?.entry
    if (!first) return this.add(this.fresh())
    // Pictures from the back office lock their field. The new entry has none, so its field has to be open.
    const fields = first.fields
      .filter(isAsked)
      .map(({ isPreset: _, ...field }) => ({ ...field, value: null }))
    this.add({ ...first, fields, uuid: generateUUID() })
  }

  private readonly isSecondPress = doublePresses()

  deleteEntry(card: Card) {
    if (this.isSecondPress()) return
    runInAction(() => {
      this.state.cards = this.cards.filter((other) => other !== card)
      for (const field of card.fields) this.values.delete(field)
    })
    if (this.cards.length === 0) this.add(this.fresh())
  }

  private cardOf(uuid: string) {
    return this.cards.find(({ entry }) => entry.uuid === uuid)
  }

  /**
   * The entries to be saved. If a required field is missing, that field is marked, and nothing is returned.
   */
  finished(isDraft: boolean): readonly Entry[] | undefined {
    const hidden = new Set(
      this.cards.flatMap((card) => card.fields.filter((field) => !this.isShown(field, card))),
    )
    const entries = this.cards.map(({ entry, fields }) => ({
      ...entry,
      // Hidden fields lose their answers only in this copy: if a field is missing, the user keeps them.
      fields: fields.map((field) => {
        const value = this.valueOf(field)
        return { ...field.definition, value: hidden.has(field) || saysNothing(value) ? null : value }
      }),
    }))
    const { finalizeEntries } = finalize(entries, isDraft)
    if (isDraft) return finalizeEntries
    try {
      const hiddenByEntry = finalizeEntries.map(({ uuid }) =>
        this.cardOf(uuid)?.fields.filter((field) => !field.required || hidden.has(field)),
      )
      validatingRetailExecutionsFields(finalizeEntries, hiddenByEntry)
      return finalizeEntries
    } catch (error) {
      const { fieldsUuid, fieldsIndex } = error as MissingField
      runInAction(() => {
        this.state.missing = this.cardOf(fieldsUuid)?.fields[fieldsIndex]
      })
      return undefined
    }
  }
}
