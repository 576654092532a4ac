import type { Schema } from "../engine/types"

/** A template to be filled for each of its sources. The first entry defines the fields of every answer. */
export const retailExecutionSchema = {
  key: "_id",
  fields: {
    _id: "string",
    disabled: { type: "bool", default: false },
    name: { type: "string?", default: "" },
    require_all_source_elements: { type: "bool", default: false },
    local_name: { type: "string?", default: "" },
    description: { type: "string?", default: "" },
    local_description: { type: "string?", default: "" },
    entries: "Entries[]",
    sources: "Sources[]",
    groups: "Groups[]",
  },
} as const satisfies Schema

export const retailExecutionsSchema = {
  key: "id",
  fields: {
    id: "string",
    retailExecutions: "RetailExecution[]",
    /**
     * The text of the back office's answer with these templates: a pull that brings the same text again is
     * skipped. If a new version stores more of the answer, its migration must empty this field.
     */
    received: "string?",
  },
} as const satisfies Schema

export const entriesSchema = {
  key: "_id",
  fields: {
    _id: "string",
    repeatable: { type: "bool", default: false },
    source: { type: "string?", default: "" },
    grouping: { type: "string?", default: "" },
    require_all_source_elements: { type: "bool", default: false },
    fields: "Field[]",
  },
} as const satisfies Schema

export const fieldSchema = {
  key: "_id",
  fields: {
    _id: "string",
    isArray: { type: "bool", default: false },
    isRequired: { type: "bool", default: false },
    readOnly: { type: "bool", default: false },
    show_previous_result: { type: "bool", default: false },
    display_on_home_screen: { type: "bool?", default: false },
    hidden: { type: "bool", default: false },
    invisible: { type: "bool", default: false },
    description: "string?",
    name: { type: "string?", default: "" },
    type: { type: "string?", default: "" },
    value: "string?",
    sources: "SourcesList[]",
    visibility: "VisibilityConditions",
  },
} as const satisfies Schema

/**
 * Something that the representative examines, with the answers.
 *
 * `values` is a list of answers as compact JSON text, in which queries look for `"done":true` and
 * `"draft":true`.
 */
export const sourcesSchema = {
  key: "_id",
  fields: {
    _id: "string",
    source_id: "string",
    template_id: { type: "string?", default: "" },
    index: { type: "int?", default: 0 },
    photo: { type: "string?", default: "" },
    source_name: { type: "string?", default: "" },
    source_local_name: { type: "string?", default: "" },
    values: { type: "string?", default: "" },
    groups: "string[]",
    presets: "Preset[]",
    previous_results: "PreviousResult[]",
  },
} as const satisfies Schema

export const sourcesListSchema = {
  key: "source_id",
  fields: {
    source_id: "string",
    photo: { type: "string?", default: "" },
    source_name: { type: "mixed", default: "" },
  },
} as const satisfies Schema

export const groupSchema = {
  key: "_id",
  fields: {
    _id: "string",
    name: { type: "string?", default: "" },
    local_name: { type: "string?", default: "" },
    done: { type: "bool", default: false },
  },
} as const satisfies Schema

export const presetSchema = {
  key: "_id",
  fields: {
    _id: "string",
    client: "string?",
    field: "string",
    isArray: { type: "bool", default: false },
    source: { type: "string", default: "" },
    source_id: "string?",
    template: "string",
    type: { type: "string", default: "" },
    value: { type: "string", default: "[]" },
  },
} as const satisfies Schema

export const previousResultSchema = {
  key: "_id",
  fields: {
    _id: "string",
    field: "string",
    result: { type: "string", default: "[]" },
    time: "int",
  },
} as const satisfies Schema

/** When a field is shown. These records have no key: they are deleted with their field. */
export const visibilityConditionsSchema = {
  fields: {
    operator: "string?", // "and" or "or"
    conditions: "Conditions[]",
  },
} as const satisfies Schema

export const conditionSchema = {
  fields: {
    field_id: "string",
    operator: "string?", // "eq", "ne", "lte", "lt", "gte", "in" or "nin"
    value: "mixed[]",
  },
} as const satisfies Schema
