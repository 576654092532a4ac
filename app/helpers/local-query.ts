import type { QueryArgument } from "../database/engine/types"

/**
 * What is asked of the records on this phone, in the language of the local database: a text, or a text followed by the
 * values that it names "$0", "$1" …, such as `["name CONTAINS[c] $0", searched]`. A value never becomes part of the text.
 *
 * Who may ask several things at once takes a list of them: all must hold, and the last one that has a SORT decides on the
 * order. An empty list asks for everything.
 */
export type LocalQuery = string | readonly [text: string, ...values: QueryArgument[]]
