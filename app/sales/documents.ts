/** Where the lines come from: the representative's sales list ("msl") or the van's stock ("inv"). */
export type Structure = "msl" | "inv"
export type BasketStructure = "invoice" | "return" | "load" | "unload"

type Kind = {
  structure: Structure
  basketStructure: BasketStructure
  type: "invoice" | "proforma"
  status: "unpaid" | "pending"
  /** The product's flag that excludes it from this kind of document. */
  frozenBy?: "frozen_pre_sales" | "frozen_sales"
  /** The store's action that submits the basket. Invoices and returns are submitted at the checkout. */
  endsWith: "submitInvoice" | "submitLoad" | "submitUnload" | "checkout"
}

/** All kinds of documents, by the sales screen's `route` parameter. Their colours have the same names. */
export const documentKinds = {
  salesOrder: {
    structure: "msl",
    basketStructure: "invoice",
    type: "proforma",
    status: "pending",
    frozenBy: "frozen_pre_sales",
    endsWith: "submitInvoice",
  },
  salesInvoice: {
    structure: "inv",
    basketStructure: "invoice",
    type: "invoice",
    status: "unpaid",
    frozenBy: "frozen_sales",
    endsWith: "checkout",
  },
  salesReturn: {
    structure: "msl",
    basketStructure: "return",
    type: "invoice",
    status: "pending",
    frozenBy: "frozen_sales",
    endsWith: "checkout",
  },
  salesTransferLoad: {
    structure: "msl",
    basketStructure: "load",
    type: "invoice",
    status: "pending",
    endsWith: "submitLoad",
  },
  salesTransferUnLoad: {
    structure: "inv",
    basketStructure: "unload",
    type: "invoice",
    status: "pending",
    endsWith: "submitUnload",
  },
} as const satisfies Record<string, Kind>
export type DocumentRoute = keyof typeof documentKinds

// A document has two lists of lines: sold and returned goods. `load` is the method of `INVOICE` that fills
// the list, `totals` the prefix of its totals.
const sold = { lines: "items", load: "load", totals: "pre_" } as const
const returned = { lines: "return_items", load: "return_load", totals: "return_" } as const
const sides = { invoice: sold, unload: sold, return: returned, load: returned } as const

/** A kind of document, with the list of the document that its lines belong to. */
export function documentKind(basketStructure: BasketStructure, structure: Structure) {
  const [route, kind]: [string, Kind] = Object.entries<Kind>(documentKinds).find(
    ([, known]) => known.basketStructure === basketStructure && known.structure === structure,
  ) ?? ["", { basketStructure, structure, type: "proforma", status: "pending", endsWith: "submitInvoice" }]
  return { ...kind, ...sides[basketStructure], route }
}
