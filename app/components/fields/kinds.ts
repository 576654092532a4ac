import type { ComponentType } from "react"

/** What every form knows of a field. Each form adds what its own kinds need. */
export type BasicField = {
  /** The question, in the language of the screen. */
  readonly name: string
  /** The key of its row in `FieldKinds`. */
  readonly type: string
  readonly description?: string | null
  readonly required?: boolean
  /** Whether the star of a required field stands before its name, so that a long name can't cut it off. */
  readonly isStarFirst?: boolean
  readonly readOnly?: boolean
}

export type FieldProps<Field extends BasicField = BasicField> = {
  field: Field
  /** The next text field, if there is one: the keyboard's "next" key moves the focus there. */
  next?: Field
}

/** Everything that a form has to know of one kind of field. */
export type FieldKind<Field extends BasicField = BasicField> = {
  Widget: ComponentType<FieldProps<Field>>
  /** The answer of a field that wasn't touched, or was cleared. */
  empty: unknown
  /** Whether there is a way to answer this field, such as an option to choose. When left out: always. */
  canAnswer?: (field: Field) => boolean
  /** Whether a required field still needs an answer. When left out: while the answer is empty or false. */
  isMissing?: (answer: unknown) => boolean
  /** Converts the kept answer to what the back office expects. When left out: sent as it is. */
  toSend?: (answer: unknown) => unknown
}
export type FieldKinds<Field extends BasicField = BasicField> = Readonly<
  Partial<Record<string, FieldKind<Field>>>
>

/** Where a form keeps its answers. `valueOf` has to read observable state, so that the fields follow it. */
export interface Answers<Field extends BasicField = BasicField> {
  valueOf(field: Field): unknown
  write(field: Field, answer: unknown): void
}

const saysNothing = (answer: unknown) =>
  answer === null || answer === undefined || answer === false || [answer].flat().join("") === ""

/**
 * The required fields without an answer, in their order. Fields that can't be answered don't count: a kind
 * that this version doesn't know, a choice without options.
 */
export const missingFields = <Field extends BasicField>(
  fields: readonly Field[],
  kinds: FieldKinds<Field>,
  answers: Pick<Answers<Field>, "valueOf">,
) =>
  fields.filter((field) => {
    const kind = kinds[field.type]
    if (!field.required || !kind || kind.canAnswer?.(field) === false) return false
    return (kind.isMissing ?? saysNothing)(answers.valueOf(field))
  })

export const sentAnswer = <Field extends BasicField>(
  field: Field,
  kinds: FieldKinds<Field>,
  answers: Pick<Answers<Field>, "valueOf">,
) => {
  const { empty, toSend = (answer: unknown) => answer } = kinds[field.type] ?? {}
  return toSend(answers.valueOf(field) ?? empty)
}
