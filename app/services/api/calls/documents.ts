import {
  BankList,
  ClientPaymentBalance,
  type DocumentLine,
  FullInvoice,
  Proforma,
  type SerialNumber,
  Transfer,
} from "../models/sales"
import {
  call,
  list,
  type Page,
  readEach,
  rethrowPlain,
  rethrowPrefixed,
  rethrowWrapped,
  returnError,
  returnKind,
  throwKind,
  throwMessage,
  throwServerMessage,
} from "../runner"
import type { HttpResult } from "../transport/http-client"

type Filter = Readonly<Record<string, unknown>>
type DocumentType = "invoice" | "proforma"

/** Money that a client paid. */
export type Payment = {
  _id: string
  client_name: string
  creator: { name: string }
  /** "YYYY-MM-DD" */
  paytime: string
  payment_type: "cash" | "check"
  serial_number: SerialNumber
  reference?: string
  amount: number
  currency: string
  check?: {
    bank: { name: string }
    bank_branch?: string
    drawer_name?: string
    check_date?: string
    check_number?: string
  }
}

export type Statement = {
  /** The latest first, each with its time in milliseconds or as a date. */
  data: { time?: number; date?: string; description?: string | null; amount: number; balance: number }[]
  balanceForward: number
}

/** A basket as the back office prices it. These values replace the phone's own. */
export type OnlineCart = Partial<Omit<FullInvoice, "setAttributes">> & {
  type?: DocumentType
  comment?: string
  /** False when the document may not be placed, for the reasons given. */
  processable?: boolean
  failure_reasons?: string[]
  skip_promos?: boolean
  skipped_promotions?: { _id: string; name: string }[]
}

export type Promotion = { _id: string; name: string; description?: string; to?: string }
/** What a promotion gives for free, and how many of each may be chosen. */
export type FreeItem = DocumentLine & { limit: number; variant_img?: string }

const wholeResponse = (_body: unknown, response: HttpResult) => response
const wholeBody = <Body>(body: Body) => body
/** The page without the empty places in its list. Throws if there is no list. */
const wholePage = <Whole extends Page<unknown>>(page: Whole): Whole => ({
  ...page,
  data: page.data.filter((record) => record !== null),
})

/** Invoices, orders, transfers, payments and the promotions that price them. */
export const documentCalls = {
  /** One invoice, those issued in a period, or all of the client. */
  getAllInvoiceCards: list({
    request: (clientId: string, invoiceId?: string | null, issuedFrom?: string, issuedTo?: string) => ({
      path: "/fullinvoices",
      query: {
        client_id: clientId,
        page: 1,
        ...(issuedFrom && issuedTo
          ? { from_issue_date: issuedFrom, to_issue_date: issuedTo }
          : { _id: invoiceId }),
        per_page: 100,
        is_void: false,
      },
      timeout: 1_200_000,
      laterTimeout: null,
    }),
    item: (invoice: object) => FullInvoice.from(invoice),
    onProblem: throwMessage("error in response sales payment"),
    onLaterProblem: throwMessage("error in response all invoice"),
    onError: rethrowWrapped,
  }),

  submitInvoice: call({
    request: (invoice: object) => ({
      method: "post",
      path: "/fullinvoices",
      body: invoice,
      timeout: 120_000,
    }),
    onProblem: returnKind,
    onError: returnError,
  }),

  submitInvoicePayment: call({
    request: (payment: object) => ({
      method: "post",
      path: "/payments",
      body: payment,
      timeout: 1_200_000,
    }),
    answer: wholeResponse,
    onProblem: throwMessage("error in response sales payment"),
  }),

  getPaymentList: call({
    request: (_representativeId: string, clientId: string) => ({
      path: "/payments",
      query: { clients: clientId },
      timeout: 1_200_000,
    }),
    answer: (page: Page<Payment>) => wholePage(page).data,
    onProblem: throwMessage("error in getting payments"),
  }),

  getClientBalanceCounters: call({
    request: (clientId: string) => ({
      path: "/clientbalancesummary",
      query: { client_id: clientId, with_invoices_exceeding_grace: true },
      timeout: 1_200_000,
    }),
    answer: ({ data }: Page<object>) => readEach(data, (balance) => ClientPaymentBalance.from(balance)),
    onProblem: throwMessage("error in response sales payment"),
    onError: rethrowWrapped,
  }),

  getBalanaceStatment: call({
    request: (clientId: string, from: string, to: string) => ({
      path: "/statement-report",
      query: { from_time: from, to_time: to, type: "client", user: clientId, per_page: 10, sort: "desc" },
      timeout: 1_200_000,
    }),
    answer: wholePage<Statement>,
    onProblem: throwMessage("error in getting payments"),
  }),

  getClientBankList: call({
    request: () => ({ path: "/bankslists", query: { me: true }, timeout: 1_200_000 }),
    answer: (banks: object[]) => readEach(banks, (bank) => BankList.from(bank)),
    onProblem: throwMessage("error in response bank list"),
    onError: rethrowWrapped,
  }),

  getTransfers: call({
    request: (creatorId: string, page: number) => ({
      path: "/transfer",
      query: { creator: creatorId, per_page: 10, page },
      timeout: 120_000,
    }),
    answer: ({ total_result, data }: Page<object>) => ({
      totalResults: total_result,
      data: readEach(data, (transfer) => Transfer.from(transfer)),
    }),
    onProblem: throwMessage("error in response transfers"),
    onError: rethrowWrapped,
  }),

  /** Loads or unloads the van. */
  submitLoad: call({
    request: (transfer: object) => ({
      method: "post",
      path: "/transfer",
      body: transfer,
      timeout: 120_000,
    }),
    answer: wholeResponse,
    onProblem: throwMessage("error in post load transfers "),
    onError: rethrowPrefixed("error in post load transfers ", () => ""),
  }),

  submitProforma: call({
    request: (order: object) => ({ method: "post", path: "/proforma", body: order, timeout: 8000 }),
    onError: returnError,
  }),

  getProformaList: call({
    request: (creatorId: string, page: number) => ({
      path: "/proforma",
      query: { creator: creatorId, per_page: 10, page, withCycle: true },
      timeout: 1_200_000,
    }),
    answer: ({ total_pages, total_result, data, current_page }: Page<object>) => ({
      totalPages: total_pages,
      totalResult: total_result,
      data: readEach(data, (order) => Proforma.from(order)),
      currentPage: current_page,
    }),
    onProblem: throwMessage("error in get proforma list"),
    onError: rethrowPrefixed("error in get proforma list", () => ""),
  }),

  /** How many sales orders the representative made. */
  getProformaOrder: call({
    request: (representativeIdentifier: string | number) => ({
      path: "/proforma",
      query: { repidentifier: representativeIdentifier, latestserial: true },
      timeout: 120_000,
    }),
    answer: ({ count }: { count: number }) => count,
    onProblem: throwMessage("error in get proforma order.!!!"),
    onError: rethrowPrefixed("error in get proforma order.!!!", () => ""),
  }),

  /** The cart that the back office keeps for the client, if there is one. */
  getPromotionBasket: call({
    request: (clientId: string, type: DocumentType, isPosting = false) => ({
      path: "/cart",
      query: { client_id: clientId, type, postingInvoice: isPosting || undefined },
      timeout: 20_000,
    }),
    answer: ({ data }: Page<OnlineCart>) => data[0] ?? null,
    onProblem: throwKind,
    onError: rethrowWrapped,
  }),

  /** Has the back office price the cart. `skipNotes` leaves out the promotions that it could offer. */
  postPromotionBasket: call({
    request: (cart: object, skipNotes = true) => ({
      method: "post",
      path: "/cart",
      query: { skip_notes: skipNotes },
      body: cart,
      timeout: 20_000,
    }),
    answer: wholeBody<OnlineCart>,
    onProblem: throwServerMessage,
    onError: rethrowWrapped,
  }),

  clearOnlineBaskets: call({
    request: (clientId: string, type: DocumentType) => ({
      method: "delete",
      path: "/cart",
      query: { client_id: clientId, type },
      timeout: 20_000,
    }),
    answer: wholeBody<object | undefined>,
    onProblem: throwKind,
    onError: rethrowPlain,
  }),

  getPromotionProduct: call({
    request: (promotionId: string, clientId: string, chosen: object[] | undefined, type: DocumentType) => ({
      method: "post",
      path: "/product-promotion",
      query: { show_out_of_stock: true },
      body: { promotion_id: promotionId, client_id: clientId, additional_items: chosen ?? [], type },
      timeout: 8000,
    }),
    answer: wholeBody<{ additional_items: FreeItem[] }>,
    onProblem: throwKind,
    onError: rethrowWrapped,
  }),

  getAllPromotions: call({
    request: (clientId: string, page: number, perPage: number) => ({
      path: "/promotions",
      query: { disabled: false, expired: false, client_id: clientId, per_page: perPage, page },
      timeout: 120_000,
    }),
    answer: wholePage<Page<Promotion>>,
    onProblem: throwKind,
    onError: rethrowWrapped,
  }),

  fetchPromotionsForProduct: call({
    request: (filter: Filter) => ({
      path: "/promotions",
      query: { disabled: false, ...filter },
      timeout: 120_000,
    }),
    answer: wholePage<Page<Promotion>>,
    onProblem: throwKind,
    onError: rethrowWrapped,
  }),
}
