import { UserHelper } from "../../../helpers/user-helper"
import { FrequencyReportModel } from "../models/clients"
import {
  type Connection,
  call,
  list,
  ok,
  rethrowPlain,
  rethrowWrapped,
  throwKind,
  throwMessage,
  throwServerMessage,
} from "../runner"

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

/** A document that the back office turns into a PDF. */
export type PdfConversion = {
  _id: string
  /** "completed" when the PDF is there. */
  state: string
  print_media?: { publicUrl: string }
}

const reportColumns = [
  "rep",
  "client",
  "line",
  "classification",
  "visit_count",
  "targets",
  "snapShot",
  "conformity",
  "coverage",
  "historical_targets",
  "Company",
]
const startOfMonth = () => {
  const now = new Date()
  return new Date(now.getFullYear(), now.getMonth(), 1).getTime()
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

  /** This month so far. */
  fetchFrequencyReports: list({
    request: async (client?: string) => ({
      path: "/frequency-report",
      query: {
        from: startOfMonth(),
        to: Date.now(),
        accumulator_type: "sum",
        from_snapShot: 0,
        rep: (await new UserHelper().getUser()).user_id,
        client,
        columns: reportColumns,
      },
      timeout: 120_000,
    }),
    item: (row: object) => FrequencyReportModel.from(row),
    answer: (frequencyReports) => ok({ frequencyReports }),
    onProblem: throwMessage("Error in response fetchFrequencyReport"),
    // A failed later page costs only its own rows: each row is a figure by itself.
    onLaterProblem: (_response, frequencyReports) => ok({ frequencyReports }),
    onError: rethrowWrapped,
  }),

  quickConvertToPdf: call({
    request: (document: object) => ({
      method: "post",
      path: "/quick-convert-to-pdf",
      body: document,
      timeout: 20_000,
    }),
    answer: (conversion: PdfConversion) => conversion,
    onProblem: throwServerMessage,
    onError: rethrowWrapped,
  }),

  fetchPdfFile: call({
    request: (id: string) => ({
      path: `/quick-convert-to-pdf/${id}`,
      query: { populatedKeys: "print_media" },
      timeout: 120_000,
    }),
    answer: (conversion: PdfConversion) => conversion,
    onProblem: throwKind,
    onError: rethrowWrapped,
  }),
}
