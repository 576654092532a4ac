import { type ListedProduct, SalesHelper } from "../../helpers/catalogue/sales-helper"
import { UserHelper } from "../../helpers/user-helper"
import { reportError } from "../../platform/crash-reporter"
import { type DocumentHeader, INVOICE } from "../../sales/invoice"
import type { BasketLine, Line, MeasureUnit } from "../../sales/line"
import type { PriceItem } from "../../sales/price"
import { reporting } from "../../utils"
import { getFormattedDate } from "../../utils/dates"
import { missing } from "../../utils/missing"
import { searchTermInValue } from "../../utils/text"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"

type Entry = {
  _id: string
  name: string | null
  subtotal: number
  discountAmount: number
  taxableSubtotal: number
  taxAmount: number
  total: number
  variants: readonly BasketLine[]
}
/** By product id, in the order in which the products were added. */
type Cart = Readonly<Record<string, Entry>>
/** A line that is to be removed. Some of its amounts may be missing. */
type RemovedLine = Pick<Line, "_id"> & {
  variant: { product_id: string }
  line_total?: number
  subtotal?: number
  discount_amount?: number
  taxable_subtotal?: number
  tax_amount?: number
}

/** The company may have set no unit for the product, or one without a factor. */
type Unit = Omit<MeasureUnit, "factor"> & { readonly factor: number | null }
type FreshLine = Omit<Line, "measureunit"> & { readonly measureunit?: Unit }
const unitOf = ({ measureunit }: FreshLine): MeasureUnit => ({
  ...(measureunit ?? { parent: null, name: "piece" }),
  factor: measureunit?.factor ?? 1,
})

const sums = ["total", "subtotal", "discountAmount", "taxableSubtotal", "taxAmount"] as const
const all = { _id: "All", name: "ALL", type: "all" }

const totalsOf = (cart: Cart) =>
  Object.fromEntries(
    sums.map((sum) => [sum, Object.values(cart).reduce((total, entry) => total + entry[sum], 0)]),
  ) as Record<(typeof sums)[number], number>

const withoutEmpty = (cart: Cart): Cart =>
  Object.fromEntries(Object.entries(cart).filter(([, { total }]) => total !== 0))

/** The lines with a quantity. */
export const wantedLines = (cart: Cart) =>
  Object.values(cart).flatMap(({ variants }) => variants.filter(({ qty }) => qty > 0))

/**
 * A document that is composed product by product, independent of the basket of the sales store. The lines of
 * a product are priced on their own before they are added to the cart. `catalogue` reads the products that
 * can be added.
 */
export const composedDocument = (
  name: string,
  catalogue: {
    products: () => Promise<ListedProduct[]>
    linesOf: (...product: Parameters<typeof SalesHelper.getProductsMsl>) => Promise<readonly FreshLine[]>
  },
) =>
  storeModel(name)
    .props({
      ordersCountNumber: 0,
      currency: "USD",
      /** The representative's part of a document's number. */
      identifier: 0,
      repCanEditPrice: false,
      // The amount of the whole cart, in thousandths.
      total: 0,
      discountAmount: 0,
      taxableSubtotal: 0,
      taxAmount: 0,
      subtotal: 0,
    })
    .volatile(() => ({
      /** Those of `backupProducts` in the chosen category. */
      products: [] as readonly ListedProduct[],
      backupProducts: [] as readonly ListedProduct[],
      productsCategorys: [] as readonly object[],
      productsSubCategorys: [] as readonly object[],
      searchedProducts: [] as readonly ListedProduct[],
      selectedProduct: undefined as ListedProduct | undefined,
      salesMeasureUnit: [] as readonly object[],
      salesPricesList: [] as readonly object[],
      salesPricesListItems: [] as readonly PriceItem[],
      slaesTax: {} as object,
      /** The selected product's lines, with their prices. */
      proforma: undefined as INVOICE | undefined,
      proformaHeader: {} as DocumentHeader,
      cart: {} as Cart,
      cartComment: "",
    }))
    .actions((self) => ({
      ...setters(self, {
        setProducts: "products",
        setBackUpProducts: "backupProducts",
        setProductsCategorys: "productsCategorys",
        setProductsSubCategorys: "productsSubCategorys",
        updateSearchedProducts: "searchedProducts",
        updateSelectedProduct: "selectedProduct",
        updateSalesMeasureUnit: "salesMeasureUnit",
        updateSalesPricesList: "salesPricesList",
        updateSalesPricesListItems: "salesPricesListItems",
        updateSalesTax: "slaesTax",
        updateProforma: "proforma",
        updateProformaHeader: "proformaHeader",
        updateOrdersCount: "ordersCountNumber",
        updateRepIdentifier: "identifier",
        updateRepPermissions: "repCanEditPrice",
        updateSalesOrderCartComment: "cartComment",
      }),
      updateCurrency(currency?: string | null) {
        self.currency = currency || "USD"
      },
      updateDeliveryDate(date: Date) {
        self.proformaHeader = { ...self.proformaHeader, delivery_date: getFormattedDate(date, "YYYY-MM-DD") }
      },
      addSalesOrderCartVariant(cart: Cart) {
        self.cart = cart
        Object.assign(self, totalsOf(cart))
      },
    }))
    .actions((self) => {
      /** Never fails: a failure is reported, and the status tells. */
      const quietly = (work: () => unknown): Promise<void> =>
        reporting(`composing in ${name}`, () => self.following(async () => void (await work())))
      const byCategory = (categoryId: string) =>
        SalesHelper.getProductsByCategoryId(self.backupProducts, categoryId)
      const newDocument = (lines: readonly Line[] = [], priceLists = self.salesPricesListItems) => {
        const document = new INVOICE(self.proformaHeader, [], priceLists)
        document.load(lines)
        return document
      }

      return {
        newDocument,
        quietly,
        getCatalogue: () =>
          quietly(async () => {
            const products = await catalogue.products()
            self.setProducts(products)
            self.setBackUpProducts(products)
          }),
        getProductsCategorys: () =>
          quietly(async () =>
            self.setProductsCategorys([all, ...(await SalesHelper.getProductsCategorys())]),
          ),
        getCategoryProducts: (categoryId: string) =>
          quietly(async () => self.setProducts(await byCategory(categoryId))),
        getSubCategorys: (categoryId: string) =>
          quietly(async () => {
            const found = await SalesHelper.getSubCategoryByCategorId(self.backupProducts, categoryId)
            self.setProductsSubCategorys(found.length ? [all, ...found] : [])
          }),
        getSubCategoryProducts: (categoryId: string, subCategoryId: string) =>
          quietly(async () =>
            self.setProducts(
              await SalesHelper.getProductsByCategoryIdAndSubCategoryId(
                self.backupProducts,
                categoryId,
                subCategoryId,
              ),
            ),
          ),
        searchForProducts: (text: string) =>
          quietly(() =>
            self.updateSearchedProducts(self.products.filter(({ name }) => searchTermInValue(name, text))),
          ),
        searchForProductsBarCode: (code: string) =>
          quietly(() => self.updateSearchedProducts(self.products.filter(({ barcode }) => barcode === code))),
        getSalesMeasureUnits: () =>
          quietly(async () => self.updateSalesMeasureUnit(await SalesHelper.getVariantMeasureUnit())),
        getProductPriceList: () =>
          quietly(async () => self.updateSalesPricesList(await SalesHelper.getProductPricesList())),
        getProductPriceListItems: (priceListId: string) =>
          quietly(async () =>
            self.updateSalesPricesListItems(await SalesHelper.getProductPricesListItems(priceListId)),
          ),

        /** Opens a product with the lines that the cart has of it, or with fresh ones. */
        async getProductVariants(product: ListedProduct): Promise<void> {
          self.updateSelectedProduct(product)
          if (!self.proforma) return
          try {
            const { _id, name: productName, sv_tax, sv_measureUnit } = product
            const kept = self.cart[_id]?.variants
            const found = kept ?? (await catalogue.linesOf(_id, productName ?? "", sv_tax, sv_measureUnit))
            const lines = found.map((line) => ({ ...line, measureunit: unitOf(line) }))
            // Another product may have been opened meanwhile.
            if (self.selectedProduct === product) self.updateProforma(newDocument(lines))
          } catch (error) {
            reportError("opening a product", error)
          }
        },
        updateProductsVariants: (lines: readonly Line[]) =>
          quietly(() => self.updateProforma(newDocument(lines))),

        /** Puts the open product into the cart, in place of what the cart has of it. */
        putIntoCart: (keepsEmpty: boolean) =>
          quietly(() => {
            const { proforma, selectedProduct: product } = self
            if (!proforma || !product) throw missing("open product")
            const cart = {
              ...self.cart,
              [product._id]: {
                _id: product._id,
                name: product.name,
                subtotal: proforma.subtotal,
                discountAmount: proforma.discount_amount,
                taxableSubtotal: proforma.taxable_subtotal,
                taxAmount: proforma.tax_amount,
                total: proforma.total,
                variants: proforma.copy().items,
              },
            }
            self.addSalesOrderCartVariant(keepsEmpty ? cart : withoutEmpty(cart))
          }),

        async deleteVariant(line: RemovedLine): Promise<void> {
          const { [line.variant.product_id]: entry, ...others } = self.cart
          const changed = entry && {
            ...entry,
            total: entry.total - (line.line_total ?? 0),
            subtotal: entry.subtotal - (line.subtotal ?? 0),
            discountAmount: entry.discountAmount - (line.discount_amount ?? 0),
            taxableSubtotal: entry.taxableSubtotal - (line.taxable_subtotal ?? 0),
            taxAmount: entry.taxAmount - (line.tax_amount ?? 0),
            variants: entry.variants.map((kept) => (kept._id === line._id ? { ...kept, qty: 0 } : kept)),
          }
          self.addSalesOrderCartVariant(
            withoutEmpty(changed ? { ...others, [line.variant.product_id]: changed } : others),
          )
        },
        discardCartOrders: () =>
          quietly(() => {
            self.updateProforma(newDocument([], []))
            self.addSalesOrderCartVariant({})
          }),
      }
    })
    .actions((self) => ({
      /** Begins a document of today, made by the signed-in representative. */
      async begin(client: Pick<DocumentHeader, "client_id" | "client_name">): Promise<void> {
        await self.getCatalogue()
        await self.getProductsCategorys()
        await self.getSalesMeasureUnits()
        const user = await new UserHelper().getUser()
        self.updateRepIdentifier(Number(user.identifier) || 0)
        self.updateCurrency(self.rootStore.settingsStore.salesSetting.currency)
        const today = getFormattedDate(Date.now(), "YYYY-MM-DD")
        self.updateProformaHeader({
          latest: true,
          company_namespace: [user.namespace ?? ""],
          ...client,
          currency: self.currency,
          issue_date: today,
          delivery_date: null,
          version: 1,
          due_date: today,
          creator: { _id: user.user_id, name: user.name, type: "rep" },
          origin_warehouse: user.assigned_warehouse,
          status: "pending",
        })
        self.updateProforma(self.newDocument())
      },
    }))
