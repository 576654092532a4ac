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

/** A field of one entry. Others have fields with the same id. */
export type SheetField = BasicField &
  Pick<EntryField, "_id" | "visibility"> & { readonly definition: EntryField }
export type Card = { readonly entry: Entry; readonly fields: readonly SheetField[] }

/** Only fields of these types can be shown without letting anybody change them. */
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
    // What nobody can answer would keep its entry from ever being saved.
    required: isRequired && !readOnly && isAnswerable(definition),
    isStarFirst: true,
    readOnly,
  }
}

/** What a keyboard gives, as the back office reads it. */
const typed: Readonly<Record<string, (text: string) => string>> = {
  Text: a2e,
  String: a2e,
  Number: plainNumber,
}

/** The entries of one source while somebody fills them. Nobody else learns of it before they are saved. */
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
    // Hidden fields are in the first entry only: the others were made from it without them.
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

  /** What is hidden itself says nothing about others. */
  isShown(
    field: SheetField,
    { fields }: Pick<Card, "fields">,
    known = new Map<SheetField, boolean>(),
  ): boolean {
    const others = fields.filter((other) => other !== field)
    return canShowConditionField(field, others, (other) => {
      // Found out once: where each question hangs on all before it, the work would double with every question.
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

  /** One more, with the fields of the first and none of its answers. */
  addEntry() {
    const first = this.cards[0]?.entry
    if (!first) return this.add(this.fresh())
    // Pictures that the back office has proposed lock their field. Without them, it would stay empty for ever.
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

  /** The entries as they are to be saved; nothing when a required field is missing, which is marked then. */
  finished(isDraft: boolean): readonly Entry[] | undefined {
    const hidden = new Set(
      this.cards.flatMap((card) => card.fields.filter((field) => !this.isShown(field, card))),
    )
    const entries = this.cards.map(({ entry, fields }) => ({
      ...entry,
      // Only in what is handed over: where something is missing, the person goes on with all his answers.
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
