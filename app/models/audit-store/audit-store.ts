import { kept } from "../../database/remembered"
import { SalesHelper } from "../../helpers/catalogue/sales-helper"
import { type DrawnProduct, ProductHelper } from "../../helpers/product-helper"
import { type AuditCard, forgetAudit, ProductInventoryHelper } from "../../helpers/product-inventory-helper"
import { isRTL, translate } from "../../i18n"
import { runInBackground } from "../../platform/background-task"
import { getFormattedDate } from "../../utils/dates"
import { generateUUID } from "../../utils/ids"
import { latestQuestion } from "../../utils/latest-question"
import { isUnreadable, readNumber, typedAmount } from "../../utils/money"
import { searchable } from "../../utils/text"
import { textIndex } from "../../utils/text-index"
import { setters } from "../extensions/setters"
import { byJob } from "../job-store/by-job"
import type { getJobNavigationParams } from "../job-store/visit-jobs"
import { storeModel } from "../store-model"
import { recordActivity } from "../visit-store/record-activity"

type Job = ReturnType<typeof getJobNavigationParams>["request"]
type Total = Awaited<ReturnType<ProductInventoryHelper["getProductInventories"]>>[number]
type Category = { readonly _id: string; readonly name: string | null; readonly position?: number | null }
type SubCategory = { readonly _id: string; readonly name: string | null; readonly parent_id?: string | null }

/** The id and the label of the choice "all". */
export const allWord = () => (isRTL() ? "الجميع" : "ALL")

const numbers = ["shelf_qun", "shelf_price", "store_qun"] as const
const isNumber = (field: keyof AuditCard) => (numbers as readonly string[]).includes(field)

const emptyCard = { shelf_qun: "-1", shelf_price: "-1", store_qun: "-1", exp_date: "0", note: "", photo: "" }
/** A number that was erased again counts like one that was never typed. */
const isFilled = (card: AuditCard, field: keyof typeof emptyCard) =>
  card[field] !== emptyCard[field] && card[field] !== ""
const hasNumber = (card: AuditCard) => numbers.some((field) => isFilled(card, field))
const isEmpty = (card: AuditCard) =>
  !Object.keys(emptyCard).some((field) => isFilled(card, field as keyof typeof emptyCard))

/** A card in the form that the back office expects. An erased number is sent as null. */
const sentCard = ({ shelf_price, shelf_qun, store_qun, exp_date, note, photo }: AuditCard) => ({
  shelf_price: readNumber(shelf_price),
  shelf_qun: readNumber(shelf_qun),
  store_qun: readNumber(store_qun),
  exp_date: exp_date === "0" ? 0 : getFormattedDate(exp_date, "x"),
  note,
  photo,
})

type Counted = Awaited<ReturnType<ProductInventoryHelper["getAllInventories"]>>[number]

/** A product that isn't in the catalogue any more is sent with its id only. */
const sentProduct = async ({ product: _id, inventories, created_at }: Counted) => {
  const product = await new ProductHelper().getProductById(_id).catch(() => undefined)
  return {
    product_name: product?.name ?? "",
    product_id: _id,
    product_sub_category: product?.sub_category?.[0]?.name ?? "",
    product_category: product?.category?.name ?? "",
    productCategory: product?.category?._id ?? "",
    product_sku: product?.sku ?? "",
    inventories: inventories.map(sentCard),
    audit_time: created_at,
  }
}

const readCatalogue = kept(["Product"], async () =>
  textIndex(await new ProductHelper().getDrawnProducts(), ({ searchText }) => searchText),
)

/** What a representative counts of products on the shelf and in the store room. */
export const AuditModel = storeModel("AuditStore")
  .props({ selectedProduct: "" })
  .volatile(() => ({
    /** How many cards each product has. */
    inventories: [] as readonly Total[],
    /** The cards of the selected product, as the representative edits them. */
    manipulatedAudits: [] as readonly AuditCard[],
    categories: [] as readonly Category[],
    /** The products that the list shows. */
    products: [] as readonly DrawnProduct[],
  }))
  .views((self) => ({
    get cardsByProduct(): ReadonlyMap<string, number> {
      return new Map(self.inventories.map(({ _id, totalInv }) => [_id, totalInv]))
    },
    /** Whether all typed numbers can be read. */
    get areNumbersReadable() {
      return self.manipulatedAudits.every((card) => !numbers.some((field) => isUnreadable(card[field])))
    },
  }))
  .actions((self) =>
    setters(self, {
      updateInventories: "inventories",
      updateCategories: "categories",
      updateProducts: "products",
      updateSelectedProduct: "selectedProduct",
      updateManipulatedAudit: "manipulatedAudits",
    }),
  )
  .actions((self) => {
    const cards = new ProductInventoryHelper()
    const products = new ProductHelper()
    const lists = latestQuestion()
    const showList = (found: Promise<readonly DrawnProduct[]>) => lists.ask(found, self.updateProducts)

    /** An empty text finds all products that are sold. */
    const search = async (text: string) => (await readCatalogue(""))(searchable(text))

    return {
      async getProductsCategorys(): Promise<void> {
        const all: Category = { _id: allWord(), name: allWord(), position: -1 }
        await self
          .following(async () => {
            const found: Category[] = [all, ...(await SalesHelper.getProductsCategorys())]
            const place = ({ position }: Category) => position ?? Number.MAX_VALUE
            self.updateCategories(found.sort((one, other) => place(one) - place(other)))
          })
          .catch(() => {})
      },

      /** Begins with the choice that means "all". */
      async getSubCategoryByCategorId(categoryId: string): Promise<SubCategory[]> {
        const all = { _id: allWord(), name: allWord(), parent_id: categoryId }
        return [all, ...(await products.getSubCategoriesOf(categoryId))]
      },

      getProductById: (productId: string) =>
        showList(
          products.getProductById(productId).then((product) => [Object.assign(product, { searchText: "" })]),
        ),
      getProductsByCategoryId: (categoryId: string, subCategoryId?: string | null) =>
        showList(
          categoryId === allWord() ? search("") : products.getDrawnProducts(categoryId, subCategoryId),
        ),
      searchProducts: (text: string) => showList(search(text)),
      /** Reads the catalogue in the background, so that the first search is fast. */
      readAhead: () => runInBackground(() => readCatalogue("")),

      async getProductInventories() {
        self.updateInventories(await cards.getProductInventories())
      },
      async getAuditForProduct(productId: string) {
        const stored = await cards.getProductInventoriesById(productId)
        self.updateSelectedProduct(productId)
        self.updateManipulatedAudit(stored)
      },

      pushManipulatedAudit() {
        const card = { _id: generateUUID(), product_id: self.selectedProduct, ...emptyCard }
        self.updateManipulatedAudit([...self.manipulatedAudits, card])
      },
      deleteInventoryCard(id: string) {
        self.updateManipulatedAudit(self.manipulatedAudits.filter(({ _id }) => _id !== id))
      },
      updateInventoryCard(value: string, field: keyof typeof emptyCard, id: string) {
        // A decimal comma becomes a point; text that is no number stays as it was typed.
        const kept = isNumber(field) ? (typedAmount(value) ?? value) : value
        self.updateManipulatedAudit(
          self.manipulatedAudits.map((card) => (card._id === id ? { ...card, [field]: kept } : card)),
        )
      },

      /**
       * Stores the cards of the selected product that aren't empty; if all are, deletes the stored ones. Answers false,
       * and stores nothing, if a card has other details but no number, or if there was never a card.
       */
      async submitInventories(): Promise<boolean> {
        const filled = self.manipulatedAudits.filter((card) => !isEmpty(card))
        const _id = self.selectedProduct
        const others = self.inventories.filter((total) => total._id !== _id)
        if (filled.length === 0 && self.cardsByProduct.has(_id)) {
          await cards.deleteProductInventoryBy(_id)
          self.updateInventories(others)
          return true
        }
        if (filled.length === 0 || !filled.every(hasNumber)) return false
        const created_at = Date.now()
        await cards.addOrUpdateProductsInventory({ _id, _inv: filled, created_at })
        self.updateInventories([...others, { _id, totalInv: filled.length, created_at }])
        return true
      },

      async clearAllInventory() {
        await cards.deleteProductInventory()
        self.updateInventories([])
      },
      clearSpecificInventory: (productId: string) => cards.deleteProductInventoryBy(productId),
      /** Whether something was counted and not submitted, which keeps the visit from ending. */
      isThereOpenAudit: () => cards.isThereOpenAudit(),

      /** Puts the counted cards into the queue, and deletes exactly these from the phone. */
      async submitAudit(job: Partial<Job>): Promise<void> {
        // Read first: the visit can end by itself during what follows, which deletes the cards.
        const counted = await cards.getAllInventories()
        // The list on the screen may still show cards of an earlier visit, which are deleted already.
        if (counted.length === 0) throw new Error(translate("storeCheckScreen.noDataToSubmit"))
        const parts = await byJob("audit", job, counted)
        const bodies = await Promise.all(
          parts.map(async ({ job, rows }) => {
            const envelope = await self.rootStore.visitStore.activityEnvelope(job)
            return Object.assign(envelope, { audits: await Promise.all(rows.map(sentProduct)) })
          }),
        )
        for (const body of bodies) {
          const ids = body.audits.map(({ product_id }) => product_id)
          await recordActivity(self.rootStore, {
            type: "audit",
            path: "activity-audit",
            body,
            alongside: (db) => forgetAudit(db, ids),
          })
        }
        self.updateInventories(await cards.getProductInventories())
      },
    }
  })
