import type { ComponentType } from "react"

/** What the parts of a form know of a field. Each form adds what its own kinds need. */
export type BasicField = {
  /** The question, in the language of the screen. */
  readonly name: string
  /** Its row in the form's table of kinds. */
  readonly type: string
  readonly description?: string | null
  readonly required?: boolean
  /** Whether the star of a required field stands before its name, where a long one can't hide it. */
  readonly isStarFirst?: boolean
  readonly readOnly?: boolean
}

export type FieldProps<Field extends BasicField = BasicField> = {
  field: Field
  /** The text field below, if there is one: the keyboard leads there. */
  next?: Field
}

/** Everything that a form has to know of one kind of field. */
export type FieldKind<Field extends BasicField = BasicField> = {
  Widget: ComponentType<FieldProps<Field>>
  /** The answer of a field that nobody touched, or that was taken back. */
  empty: unknown
  /** Whether there is a way to answer this field, such as an option to choose. When left out: always. */
  canAnswer?: (field: Field) => boolean
  /** Whether a required field still waits for its answer. When left out: as long as that says nothing. */
  isMissing?: (answer: unknown) => boolean
  /** The answer as the back office takes it, when that isn't the answer as the form keeps it. */
  toSend?: (answer: unknown) => unknown
}
export type FieldKinds<Field extends BasicField = BasicField> = Readonly<
  Partial<Record<string, FieldKind<Field>>>
>

/** Where a form keeps its answers. `valueOf` reads a store: a field on the screen follows what it answers. */
export interface Answers<Field extends BasicField = BasicField> {
  valueOf(field: Field): unknown
  write(field: Field, answer: unknown): void
}

const saysNothing = (answer: unknown) =>
  answer === null || answer === undefined || answer === false || [answer].flat().join("") === ""

/**
 * The required fields that wait for an answer, in their order. What nobody can answer holds nothing back: a kind that this
 * version doesn't know, a choice without options.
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
