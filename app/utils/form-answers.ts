import { generateUUID } from "./ids"

/** The kinds of form fields, as the back office names them in forms and in answers. */
export const formFieldTypes = {
  photo: "photo",
  text: "text",
  number: "number",
  list: "list",
  date: "date",
  boolean: "boolean",
  signature: "signature",
  multi_select: "multi_select",
  product_barcode_scan: "product_barcode_scan",
  barcode_scan: "barcode_scan",
} as const
export type FormFieldType = keyof typeof formFieldTypes

export type FormOption = { key: string; title: string; value: string }

/** What a field shows. Each kind of field uses its own properties. */
export type FormFieldState = {
  text?: string
  capturedImage?: string
  showImage?: boolean
  selectedOption?: FormOption | "YES" | "NO" | "NONE" | null
  showSignleSelect?: boolean
  selectedDate?: string | null
  base64SignatureImg?: string | null
  selectedOptions?: FormOption[] | null
  barcodeValue?: string
}

export const formFieldInitialState: Readonly<Record<FormFieldType, Readonly<FormFieldState>>> = {
  photo: { capturedImage: "", showImage: false },
  text: { text: "" },
  number: { text: "" },
  list: { selectedOption: null, showSignleSelect: false },
  date: { selectedDate: null },
  boolean: { selectedOption: "NONE" },
  signature: {},
  multi_select: {},
  product_barcode_scan: { barcodeValue: "" },
  barcode_scan: { barcodeValue: "" },
}

/** The answer of a field that wasn't filled. */
export const formFieldInitialPayload = {
  photo: null,
  text: "",
  number: "",
  list: "",
  date: "",
  boolean: false,
  signature: null,
  multi_select: [],
  product_barcode_scan: "",
  barcode_scan: "",
} as const satisfies Record<FormFieldType, unknown>

/** An option of a list. Its key only keeps two options with the same text apart. */
export const formOption = (text: string): FormOption => ({ key: generateUUID(), title: text, value: text })

export type FormAnswer = { type: FormFieldType; label?: string; name?: string; value: unknown }
/** Answers by field key. Some come back as a list. */
export type FormAnswers = Record<string, FormAnswer> | FormAnswer[]

/** An answer with the text of its question. */
export type NamedAnswer = { key: string; name: string; type: string; value: unknown }

/** The answers of a form in their order, however they were sent. */
export const answersOf = (results?: FormAnswers | null): NamedAnswer[] =>
  Object.entries(results ?? {}).map(([key, { name, label, type, value }]) => ({
    key,
    name: name ?? label ?? "",
    type,
    value,
  }))
