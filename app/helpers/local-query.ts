import type { QueryArgument } from "../database/engine/types"

/**
 * A query for the phone's records, in the language of the local database: a text, or a text followed by the
 * values for its "$0", "$1" …, such as `["name CONTAINS[c] $0", searched]`. Never put a value into the text.
 *
 * A function that takes a list of queries returns the records that match all of them, in the order of the
 * last SORT. An empty list matches every record.
 */
export type LocalQuery = string | readonly [text: string, ...values: QueryArgument[]]
