import { type Connection, call, rethrowPlain, rethrowWrapped, throwKind, throwMessage } from "../runner"

/** The answers for these charts hold more than the list in `data`. */
const chartsWithTotals = ["salesByCategory", "invoicesSummary", "productRepSales"]

type Movement = "openQty" | "transfer" | "sales" | "returns" | "adjustment" | "endQty"
type WarehouseDay = {
  warehouse_name: string
  inventory: (Record<Movement, number> & { productname: string; variantName: string })[]
}
type Account = "startCash" | "CashSettlement" | "paymentCash" | "adjustedCash" | "endCash"
type ChequeAccount = "startCheck" | "CheckSettlement" | "paymentCheck" | "adjustedCheck" | "endCheck"
export type EndOfDayReport = {
  /** Whether there is no report for the day. */
  empty?: boolean
  /** In thousandths of the currency unit. */
  financial?: Partial<Record<Account | ChequeAccount | "adjustedCredit" | "total" | "returnTotal", number>>
  inventory?: readonly WarehouseDay[] | Readonly<Record<string, WarehouseDay>>
}

export const reportCalls = {
  /** `filters` and `moreFilters` are parts of a query, each with its leading "&". */
  getChart: (
    api: Connection,
    chartType: string,
    pageSize: string,
    from: string,
    to: string,
    filters: string,
    moreFilters: string,
  ) =>
    call({
      request: () => ({
        path: `/sales-charts?from=${from}&to=${to}&filterBy=net&chartType=${chartType}&pageSize=${pageSize}${filters}${moreFilters}`,
        timeout: 1_200_000,
      }),
      answer: (body: { data: unknown }) => (chartsWithTotals.includes(chartType) ? body : body.data),
      onProblem: throwMessage("error in response chart"),
      onError: rethrowWrapped,
    })(api),

  getEndOfDayReport: call({
    request: (representativeId: string, day: string) => ({
      path: `/day-report?repid=${representativeId}&day=${day}`,
      timeout: 4000,
    }),
    answer: (report: EndOfDayReport) => report,
    onProblem: throwKind,
    onError: rethrowPlain,
  }),
}
