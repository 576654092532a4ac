import { applySnapshot, type Instance, types } from "mobx-state-tree"
import type { SelectedClient } from "../../helpers/client-helper"
import { type CatalogueSection, SalesHelper } from "../../helpers/sales-helper"
import type { BasketStructure, Structure } from "../../sales/documents"
import { documentKind, documentKinds } from "../../sales/documents"
import { type DocumentHeader, INVOICE } from "../../sales/invoice"
import type { BasketLine, LineVariant, MeasureUnit } from "../../sales/line"
import { generateSyncId } from "../../utils/ids"
import { oneByOne } from "../../utils/one-by-one"
import { renderName } from "../../utils/text"
import { setters } from "../extensions/setters"
import type { Delivery } from "../synchronization-store/synchronization-store"
import { today } from "./document-header"
import { MasterData } from "./master-data"

/** A photo or file that goes with an order. */
export type DocumentMedia = {
  readonly _id: string
  /** Epoch milliseconds. */
  readonly time?: number
  readonly uri?: string
  readonly type?: string
  readonly media_type?: string
  readonly name?: string
}
type SubCategory = { readonly _id: string; readonly name: string; readonly parent_id: string | null }

/** What a warehouse holds of one variant. */
type StockRow = { readonly qty?: number | null } & {
  readonly [Field in `${"product" | "variant"}_name` | "product_sku" | `${"variant" | "warehouse"}_id`]?:
    | string
    | null
}

type Named = { readonly _id?: string; readonly name?: string | null; readonly local_name?: string | null }
type IssuedVariant = Pick<Partial<LineVariant>, `${"product" | "variant"}_${"" | "local_"}name`> &
  Pick<Named, "local_name"> & {
    readonly product_id?: string | Named
    readonly variant_id?: string | Named
  }
const wholeOf = (reference: string | Named = {}): Named =>
  typeof reference === "string" ? { _id: reference } : reference

const emptyDocument = () =>
  new INVOICE({
    latest: true,
    currency: "",
    company_namespace: "",
    client_id: "",
    type: "",
    client_name: "",
    origin_warehouse: "",
    issue_date: today(),
    due_date: today(),
    delivery_date: null,
    sync_id: generateSyncId(),
    version: 2,
    creator: { _id: "", name: "", type: "rep" },
    status: "unpaid",
  })

/** What is known of the document that is being made, and of what can be chosen for it. */
export const SalesState = MasterData.named("SalesStore")
  .props({
    /** `structure` and `basketStructure` together say which document is being made. */
    structure: types.optional(types.enumeration<Structure>(["msl", "inv"]), "msl"),
    basketStructure: types.optional(
      types.enumeration<BasketStructure>(["invoice", "return", "load", "unload"]),
      "invoice",
    ),
    cashSalesInvoice: false,
    /** The back office prices the document, with its promotions. */
    isPromotion: false,
    /** "error" after a basket that could not be set up. */
    mode: types.optional(types.enumeration(["normal", "error"]), "normal"),

    invoiceHeader: types.frozen<DocumentHeader>({}),
    invoiceComment: "",
    /** The address of the drawing, empty for none. */
    signature: "",
    media: types.frozen<readonly DocumentMedia[]>([]),

    /** The back office has yet to price what was changed since it last did. */
    isCartChanged: false,
    loadingCart: false,
    isCalculatingCart: false,
    loadingSubmitInvoice: false,
    /** Sales data are being refreshed because the back office has said so. */
    isSyncing: false,

    subCategories: types.frozen<readonly SubCategory[]>([]),
    measureUnits: types.frozen<readonly MeasureUnit[]>([]),
    /** The open product, and what is chosen for it. */
    selectedProductId: types.maybeNull(types.string),
    selectedMeasureUnit: types.frozen<Partial<MeasureUnit>>({}),
  })
  .volatile(() => ({
    /** The document. It is replaced by a changed copy, and never changes itself. */
    invoice: emptyDocument(),
    /** The same document with the lines that the open product could add to it. */
    calculationSdk: emptyDocument(),
    /** Another empty list after every change of the basket: who reads it draws again. */
    basket: [] as readonly BasketLine[],
    /** What can be chosen, by category. It holds thousands of products, which nobody changes. */
    products: [] as readonly CatalogueSection[],
    /** The client for whom a document was opened. Whoever is looked at meanwhile, it stays his. */
    openedFor: null as SelectedClient | null,
    /** The id of the client who was paying at once when a checkout was open last. */
    cashSaleOf: "",
    /** Somebody is making a document. */
    isInWork: false,
    /** How often a document was begun or left: who remembers the count knows whether his is still open. */
    openings: 1,
    /** Under what the document that shows is kept. Empty for one that was only begun. */
    shownKey: "",
    /** What the van holds, as the back office told it last. It belongs to no document. */
    productInventories: [] as readonly StockRow[],
    /** Of when that list is, in epoch milliseconds. Undefined while it is the answer to the last question. */
    stockOf: undefined as number | undefined,
    /** What became of the document that was placed last. */
    delivery: undefined as Delivery | undefined,
    /** Changes of the basket wait for each other: one that began in the middle of another would undo it. */
    inTurn: oneByOne(),
  }))
  .views((self) => ({
    get kind() {
      return documentKind(self.basketStructure, self.structure)
    },
    /** The client of the document. What the van exchanges with a warehouse has none. */
    get client(): SelectedClient | null {
      if (self.basketStructure === "load" || self.basketStructure === "unload") return null
      const { selectedClient } = self.rootStore.mapStore
      const { openedFor } = self
      // `openedFor` is a copy from the opening. Selected anew, the same client may have other prices.
      return openedFor && openedFor.client_id !== selectedClient?.client_id ? openedFor : selectedClient
    },
  }))
  .views((self) => ({
    get clientId(): string {
      return self.client?.client_id ?? ""
    },
    /** What belongs to the document beside its lines. */
    get said() {
      const { invoiceHeader: header, invoiceComment: comment, signature, media } = self
      return { header, comment, signature, media }
    },
  }))
  .views((self) => ({
    /** What is sold from the van and what comes back at the same client are one document. */
    get isInvoiceScreen() {
      return self.kind.endsWith === "checkout"
    },
    /** What is sold or unloaded comes out of the van, which can't give more than it has. */
    get isFromVan() {
      return self.structure === "inv"
    },
    /** As it is to be shown: only lines from the van bring their Arabic names with them. */
    withLocalNames: (variant: LineVariant): LineVariant => ({
      ...variant,
      product_local_name: variant.product_local_name || SalesHelper.getLocalName(variant.product_id),
      variant_local_name: variant.variant_local_name || variant.local_name,
    }),
    /** What a line of an issued document is called. It may hold the product and the variant whole, or their ids. */
    namesOf({ product_id, variant_id, ...names }: IssuedVariant = {}) {
      const product = wholeOf(product_id)
      const variant = wholeOf(variant_id)
      const localName =
        product.local_name || names.product_local_name || SalesHelper.getLocalName(product._id ?? "")
      return {
        product: renderName(product.name ?? names.product_name, localName),
        variant: renderName(
          variant.name ?? names.variant_name,
          variant.local_name || names.variant_local_name || names.local_name,
        ),
      }
    },
    generateInvoiceType: () => self.kind.type,
    generateInvoiceStatus: () => self.kind.status,
    /** The key under which the basket is kept on the phone. */
    get cartKey() {
      return self.clientId + self.basketStructure + self.structure
    },
    /** Who prices the basket: the phone, the back office at each change, or the back office when it is asked to. */
    get pricedBy(): "phone" | "live" | "request" {
      const areSold = self.basketStructure === "invoice" || self.basketStructure === "return"
      if (!self.isPromotion || !areSold) return "phone"
      const { repCanSkipCartCalculationUntilCheckout } =
        self.rootStore.representativeStore.repData.permissions
      return repCanSkipCartCalculationUntilCheckout ? "request" : "live"
    },
  }))
  .views((self) => ({
    /** What was changed has no price before the person asks the back office for it. */
    get isUncalculated() {
      return self.pricedBy === "request" && self.isCartChanged
    },
    /** The invoice and the return at the same client are one document: it is kept under both keys. */
    get cartKeys() {
      return self.isInvoiceScreen
        ? [`${self.clientId}invoiceinv`, `${self.clientId}returnmsl`]
        : [self.cartKey]
    },
  }))
  .views((self) => ({
    /** What is being made, and for whom. Work that takes a while ends with that with which it began. */
    get task() {
      const { kind, client, clientId, cartKeys, pricedBy, isFromVan, said } = self
      const priceList = client?.sv_priceList
      const visitId = self.rootStore.visitStore.visitIdAt(clientId)
      return { ...kind, client, clientId, visitId, cartKeys, pricedBy, isFromVan, said, priceList }
    },
  }))
  .actions((self) => ({
    ...setters(self, {
      setIsSyncing: "isSyncing",
      updateProducts: "products",
      updateMeasureUnits: "measureUnits",
      updateSubCategories: "subCategories",
      updateSelectedMeasureUnit: "selectedMeasureUnit",
      updateInvoiceHeader: "invoiceHeader",
      updateStructureKey: "structure",
      updateBasketStructure: "basketStructure",
      updateCashSalesInvoice: "cashSalesInvoice",
      updateMode: "mode",
      updateSignature: "signature",
      showMedia: "media",
      setLoadingSubmitInvoice: "loadingSubmitInvoice",
      setLoadingCart: "loadingCart",
      setIsCartChanged: "isCartChanged",
      setIsCalculatingCart: "isCalculatingCart",
      updateInvoice: "invoice",
      updateShownKey: "shownKey",
      updateCalculationSdk: "calculationSdk",
      updateBasket: "basket",
      setDelivery: "delivery",
    }),

    showStock(rows: readonly StockRow[], toldAt?: number) {
      self.productInventories = rows
      self.stockOf = toldAt
    },
    updateIsPromotion(isPromotion: boolean) {
      if (self.kind.basketStructure === "invoice" || self.kind.basketStructure === "return")
        self.isPromotion = isPromotion
    },
    updateInvoiceComment(comment?: string | null) {
      self.invoiceComment = comment || ""
    },
    updateSelectedProductId(productId: string | null) {
      self.selectedProductId = productId
      if (!productId) self.selectedMeasureUnit = {}
    },

    /** Remembers which variants a basket holds: what changes of these changes its prices. */
    updateHashingCart({ items = [], return_items = [] }: Partial<Pick<INVOICE, "items" | "return_items">>) {
      const variants = [...items, ...return_items].map(({ variant }) => variant?.variant_id)
      if (variants.includes(undefined as never)) return
      self.hashingKeys = Object.fromEntries(variants.map((variantId) => [variantId, true]))
    },
  }))
  .actions((self) => {
    /** What is still being done with the document ends with its kept basket. Nobody else ever sees it. */
    const forgetDocument = () => {
      self.shownKey = ""
      self.invoice = emptyDocument()
      self.calculationSdk = emptyDocument()
      self.basket = []
      self.invoiceHeader = {}
      self.invoiceComment = ""
      self.signature = ""
      self.media = []
    }
    return {
      forgetDocument,
      /** Begins a document for the selected client. Takes the parameter of the sales screen. */
      setupStructure(route: string) {
        if (!Object.hasOwn(documentKinds, route)) return
        const { structure, basketStructure } = documentKinds[route as keyof typeof documentKinds]
        self.structure = structure
        self.basketStructure = basketStructure
        // What the van exchanges with a warehouse nobody prices: it can be put together without a network.
        if (basketStructure === "load" || basketStructure === "unload") self.isPromotion = false
        self.openings++
        self.isInWork = true
        self.openedFor = self.rootStore.mapStore.selectedClient
        if (self.shownKey !== self.cartKeys[0]) forgetDocument()
      },
      /** Tells for whom the open checkout takes cash, if for anybody: his basket can be taken up again from elsewhere. */
      openCheckout(isCashSale: boolean) {
        self.cashSalesInvoice = isCashSale
        self.cashSaleOf = isCashSale ? self.clientId : ""
      },
      updateCashSaleOf(clientId: string) {
        self.cashSaleOf = clientId
      },
      /** Back to where it began. The kept baskets stay. */
      resetStore() {
        applySnapshot(self, {})
        self.openings++
        self.isInWork = false
        self.openedFor = null
        self.products = []
        forgetDocument()
      },
    }
  })
export type SalesState = Instance<typeof SalesState>
export type Task = SalesState["task"]
