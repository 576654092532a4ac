import { recordIds } from "../../database/record-ids"
import { type ItemStatusType, ItemStatusTypeHelper } from "../../helpers/item-status-type-helper"
import { keepOpenWork } from "../../helpers/open-work"
import { type DrawnProduct, ProductHelper } from "../../helpers/product-helper"
import { pull } from "../../services/pulls/pull"
import { keptWithVisit } from "../extensions/kept-with-visit"
import { setters } from "../extensions/setters"
import { shown } from "../extensions/shown"
import { byJob } from "../job-store/by-job"
import type { getJobNavigationParams } from "../job-store/visit-jobs"
import { storeModel } from "../store-model"
import { recordActivity } from "../visit-store/record-activity"

type Job = ReturnType<typeof getJobNavigationParams>["request"]

/** How a client can use a product, in the order of the list on the screen. */
export const itemStatuses = ["current_user", "non_user", "generic_user", "competitor_user", "other"] as const
export type ItemStatus = (typeof itemStatuses)[number]

/** A row of the check, as it is sent. */
export type SelectedProduct = {
  product: string
  product_name: string | null
  status: ItemStatus | ""
  /** Of a current user, the number of prescriptions. */
  feedback?: string
  note?: string
  item_status_type: string | null
  product_img: string | null
}

/** The item-status check of a visit: how the client uses each product. */
export const ProductSelectionStoreModel = storeModel("ProductSelectionStore")
  .volatile(() => ({
    /** The products to choose from. */
    products: [] as readonly DrawnProduct[],
    selectedProducts: [] as readonly SelectedProduct[],
    itemStatusTypes: [] as readonly ItemStatusType[],
  }))
  .actions((self) =>
    setters(self, {
      updateProducts: "products",
      updateSelectedProducts: "selectedProducts",
      updateItemStatusTypes: "itemStatusTypes",
    }),
  )
  .actions((self) => {
    const types = new ItemStatusTypeHelper()
    const products = new ProductHelper()

    const showProducts = shown({
      of: ["Product"],
      find: () => products.getDrawnProducts(),
      show: self.updateProducts,
    })
    const showTypes = shown({
      of: ["ItemStatusType"],
      find: () => types.getItemStatusTypes("disabled != true"),
      show: self.updateItemStatusTypes,
    })

    /** Replaces the row of the same product, or adds one at the end. */
    const addProduct = (item: SelectedProduct) => {
      const rows = self.selectedProducts
      const isThere = rows.some(({ product }) => product === item.product)
      self.updateSelectedProducts(
        isThere ? rows.map((row) => (row.product === item.product ? item : row)) : [...rows, item],
      )
    }

    return {
      afterCreate: () =>
        keptWithVisit(self, "products", {
          read: () => (self.selectedProducts.length > 0 ? self.selectedProducts : undefined),
          takeUp: (rows = []) => self.updateSelectedProducts(rows as typeof self.selectedProducts),
        }),

      addProduct,
      selectProduct: addProduct,
      updateSelectedProduct(index: number, item: SelectedProduct) {
        const rows = [...self.selectedProducts]
        rows[index] = item
        self.updateSelectedProducts(rows)
      },
      deleteSelectedProduct(index: number) {
        self.updateSelectedProducts(self.selectedProducts.filter((_row, place) => place !== index))
      },
      resetSelectedProducts: () => self.updateSelectedProducts([]),
      resetStore: () => self.updateProducts([]),

      getAndSaveProducts: () => self.following(() => showProducts()),
      /** The product's name in the language of the screen. Rows are sent with `product_name`. */
      nameOf: ({ product, product_name }: SelectedProduct) => products.nameOf(product) || product_name,
      /** Whether there is any product to fill in. */
      canBeFilled: () => products.has(),

      /**
       * Prepares the rows when the check is opened. With a job, its product becomes the first row, unless it has a row
       * already. A row that another job added and that wasn't answered is removed: it would be sent as the
       * representative's answer.
       */
      async selectJobProduct(productId?: string) {
        const isMeant = ({ product, feedback }: SelectedProduct) =>
          product === productId || feedback !== undefined
        self.updateSelectedProducts(self.selectedProducts.filter(isMeant))
        if (productId === undefined) return
        if (self.selectedProducts.some(({ product }) => product === productId)) return
        const { _id, name, product_img } = await products.getProductById(productId)
        const row: SelectedProduct = {
          product: _id,
          product_name: name,
          product_img: product_img ?? null,
          status: "other",
          item_status_type: null,
        }
        self.updateSelectedProducts([row, ...self.selectedProducts])
      },

      getItemStatusTypes: () => self.following(() => showTypes()),
      async getAndSaveItemStatusTypes(): Promise<void> {
        const { authStore } = self.rootStore
        await pull(self.environment.api, {
          fetch: (api) => api.fetchItemStatusTypes(authStore.updateUi),
          store: ({ itemStatusTypes }) => types.insertOrUpdateItemStatusTypes(itemStatusTypes),
          finish: ItemStatusTypeHelper.keepOnly,
        })
      },

      /** Puts the rows into the queue. After that, the visit can end. */
      async submitItems(job: Partial<Job>): Promise<void> {
        const { visitStore, mapStore } = self.rootStore
        const { latitude, longitude } = mapStore.myLocation
        const geoPoint = { coordinates: [latitude, longitude], type: "Point" }
        // Read the rows first: the visit can end by itself meanwhile, which deletes them.
        const parts = await byJob("itemStatus", job, self.selectedProducts)
        const bodies = await Promise.all(
          parts.map(async ({ job, rows: items }) => {
            const { geo_tag: _elsewhere, ...envelope } = await visitStore.activityEnvelope(job)
            return { geoPoint, ...envelope, items }
          }),
        )
        await self.following(async () => {
          for (const body of bodies) {
            const left = () => self.selectedProducts.filter((row) => !body.items.includes(row))
            await recordActivity(self.rootStore, {
              type: "activity-item-status",
              path: "activity-item-status",
              body,
              alongside(db) {
                keepOpenWork(db, { products: left() })
                db.updateAll(
                  "Visit",
                  { is_item_selection_submitted: true },
                  "_id == $0 AND visit_id == $1",
                  recordIds.CURRENT_VISIT_ID,
                  body.visit_id,
                )
              },
            })
            self.updateSelectedProducts(left())
          }
        })
        const visit = visitStore.currentVisitData
        if (visit.visitId === bodies[0]?.visit_id)
          visitStore.updateCurrentVisitData({ ...visit, is_item_selection_submitted: true })
      },
    }
  })
