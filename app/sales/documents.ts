/** Which catalogue the lines come from: the representative's sales list, or his van. */
export type Structure = "msl" | "inv"
export type BasketStructure = "invoice" | "return" | "load" | "unload"

type Kind = {
  structure: Structure
  basketStructure: BasketStructure
  type: "invoice" | "proforma"
  status: "unpaid" | "pending"
  /** The mark of a product that can't be chosen here. */
  frozenBy?: "frozen_pre_sales" | "frozen_sales"
  /** The action that places the document from its basket. Invoices and returns go on to the checkout together. */
  endsWith: "submitInvoice" | "submitLoad" | "submitUnload" | "checkout"
}

/** All that can be made, by the parameter of the sales screen. The documents' colours have the same names. */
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

// A document holds two lists of lines, each with its totals and the engine's way to fill it.
const sold = { lines: "items", load: "load", totals: "pre_" } as const
const returned = { lines: "return_items", load: "return_load", totals: "return_" } as const
const sides = { invoice: sold, unload: sold, return: returned, load: returned } as const

/** What is being made, with the side of the document that its lines belong to. */
export function documentKind(basketStructure: BasketStructure, structure: Structure) {
  const [route, kind]: [string, Kind] = Object.entries<Kind>(documentKinds).find(
    ([, known]) => known.basketStructure === basketStructure && known.structure === structure,
  ) ?? ["", { basketStructure, structure, type: "proforma", status: "pending", endsWith: "submitInvoice" }]
  return { ...kind, ...sides[basketStructure], route }
}
