import type { FormDetails } from "../../services/api/models/forms"
import { dataAddressOf, isKeptFile } from "../../utils/kept-files"
import type { SubmittedForm } from "./form-state"

/** One field of an open form: what it asks, what its card shows (`state`), and the answer so far (`payload`). */
export type FormFieldRow = Omit<FormDetails, "setAttributes">

/** The current fields with the earlier answers, found by key: the order of the fields may have changed. */
export const withAnswers = (
  fresh: readonly FormFieldRow[],
  held: readonly FormFieldRow[] = [],
): readonly FormFieldRow[] => {
  const before = new Map(held.map((row) => [row.key, row]))
  return fresh.map((row) => {
    const { type, state, payload } = before.get(row.key) ?? row
    return type === row.type ? { ...row, state, payload } : { ...row }
  })
}

/** The pictures among the answers that are still files of this phone. */
export const filesIn = (rows: readonly FormFieldRow[] = []) =>
  rows.flatMap(({ payload }) => (typeof payload === "string" && isKeptFile(payload) ? [payload] : []))

/** The result with its pictures as data in place of file paths: the files are deleted as soon as they are sent. */
export const withOwnPictures = async <Result extends SubmittedForm>(result: Result): Promise<Result> => {
  const answers = await Promise.all(
    Object.entries(result.results ?? {}).map(async ([key, answer]) => {
      const isFile = typeof answer.value === "string" && isKeptFile(answer.value)
      return [key, isFile ? { ...answer, value: await dataAddressOf(answer.value as string) } : answer]
    }),
  )
  return { ...result, results: Object.fromEntries(answers) }
}
