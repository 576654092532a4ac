import { labelled, translate } from "../../../i18n"
import type { RootStore } from "../../../models"
import { currencyFormat, isolated, signed } from "../../../utils"

type Reports = RootStore["reportsStore"]
type Cells = readonly [string, string, string]

/** The page as a flat list of rows, so that only those near the window are drawn. */
export type Row =
  | { kind: "summary" | "days" | "parts" | "products" | "waiting"; key: string }
  | { kind: "heading"; key: string; text: string; isBreakdown?: boolean }
  | { kind: "columns" | "cells" | "totals"; key: string; cells: readonly string[] }

const heading = (text: string, isBreakdown = false): Row => ({
  kind: "heading",
  key: text,
  text,
  isBreakdown,
})
const table = <Entry>(
  name: string,
  columns: Cells,
  entries: readonly Entry[],
  cellsOf: (entry: Entry) => Cells,
) => [
  { kind: "columns", key: name, cells: columns } as const,
  ...entries.map(
    (entry, index) => ({ kind: "cells", key: `${name} ${index}`, cells: cellsOf(entry) }) as const,
  ),
]

/** The rows of the page. A section without figures is left out, with its heading. */
export const rowsOf = (report: Reports, isSplitLoading: boolean, currency?: string | null): Row[] => {
  const { issueDateSummary, salesByCategory, topProducts, productRepSales } = report
  const { categoryType, categoryTypeStatus } = report
  const money = (amount: number) => currencyFormat(amount, currency)
  const [clients, amount] = [
    translate("salesReprotScreen.clientsSold"),
    translate("salesReprotScreen.TotalAmount"),
  ]
  const section = (entries: readonly unknown[], rows: () => Row[]) => (entries.length ? rows() : [])
  const parts = (): Row[] => {
    // The heading shows the new grouping already, so the previous figures must not stay below it.
    if (isSplitLoading) return [{ kind: "waiting", key: "waiting" }]
    if (salesByCategory.length === 0)
      return [{ kind: "cells", key: "no part", cells: [translate("common.noData")] }]
    return [
      { kind: "parts", key: "parts" },
      ...table(
        "part",
        [categoryTypeStatus, clients, amount],
        salesByCategory,
        ({ name, clients, totalPrice }) => [name, `${clients}`, money(totalPrice)],
      ),
    ]
  }
  return [
    { kind: "summary", key: "summary" },

    ...section(issueDateSummary, () => [
      heading(translate("salesReprotScreen.totalSales")),
      { kind: "days", key: "days" },
      ...table(
        "day",
        [translate("salesReprotScreen.issueDate"), clients, amount],
        issueDateSummary,
        ({ issue_date, clients, totalPrice }) => [issue_date, `${clients}`, money(totalPrice)],
      ),
    ]),

    // The heading also opens the choice of groupings. It stays if a chosen grouping has no sales.
    ...(salesByCategory.length > 0 || isSplitLoading || categoryType !== "category"
      ? [heading(labelled("salesReprotScreen.salesByCategory", categoryTypeStatus), true), ...parts()]
      : []),

    ...section(topProducts, () => [
      heading(
        [
          translate("salesReprotScreen.top"),
          topProducts.length,
          translate("salesReprotScreen.productsByTotalPrice"),
        ].join(""),
      ),
      { kind: "products", key: "products" },
    ]),

    ...section(productRepSales, () => [
      heading(translate("salesReprotScreen.productSales")),
      ...table(
        "variant",
        [
          translate("salesReprotScreen.productVariant"),
          translate("salesReprotScreen.quantity"),
          translate("salesReprotScreen.total"),
        ],
        productRepSales,
        ({ product_name, variant_name, qty, totalPrice }) => [
          `${product_name}-${isolated(variant_name)}`,
          signed(qty),
          money(totalPrice),
        ],
      ),
      {
        kind: "totals",
        key: "totals",
        cells: [
          labelled("salesReprotScreen.grandTotal", money(report.productSalesTotal)),
          labelled("salesReprotScreen.quantities", signed(report.productSalesQty)),
        ],
      },
    ]),
  ]
}
