import { flow, toGenerator, types } from "mobx-state-tree"
import { constants } from "../../constants"
import type { RecordList, RecordOf } from "../../database/engine/types"
import { database } from "../../database/records"
import { isNews } from "../../helpers/news"
import { ProductCategoryHelper } from "../../helpers/product-category-helper"
import { type PlainProduct, ProductHelper } from "../../helpers/product-helper"
import { ProductSubCategoryHelper } from "../../helpers/product-sub-category-helper"
import { ProductVariantHelper } from "../../helpers/product-variant-helper"
import { reportError } from "../../platform/crash-reporter"
import { pull } from "../../services/pulls/pull"
import { reporting } from "../../utils/failures"
import { setters } from "../extensions/setters"
import type { Flow } from "../extensions/with-environment"
import { storeModel } from "../store-model"

const { ALL } = constants
type Category = Partial<RecordOf<"ProductCategory">> & { type?: string }
type SubCategory = Partial<RecordOf<"ProductSubCategory">>
type Variant = RecordOf<"ProductVariant">
/** An array, or a list of records that reads each one only when it is used. */
type Listed<Item> = Iterable<Item> & Pick<RecordList<Item>, "length" | "at" | "slice" | "map" | "find">

const allCategories: Category = { _id: ALL, name: ALL, type: ALL }
const allSubCategories: SubCategory = { _id: ALL, name: ALL }

/** Brings the company's products to the phone, and lists them. */
export const ProductsStoreModel = storeModel("ProductsStore")
  .props({
    productsCategories: types.frozen<readonly Category[]>([]),
    productsSubCategories: types.frozen<readonly SubCategory[]>([]),
    selectedCategoryId: types.maybeNull(types.string),
    selectedSubCategoryId: types.optional(types.maybeNull(types.string), ALL),
  })
  .volatile(() => ({
    products: [] as Listed<PlainProduct>,
    productVariants: [] as Listed<Variant>,
  }))
  .actions((self) => ({
    ...setters(self, {
      updateproductsCategories: "productsCategories",
      updateProductsSubCategories: "productsSubCategories",
      updateProducts: "products",
      updateProductVariants: "productVariants",
      updateSelectedCategoryId: "selectedCategoryId",
      updateSelectedSubCategoryId: "selectedSubCategoryId",
    }),
    pushProduct(product: PlainProduct) {
      self.products = [...self.products, { ...product }]
    },
    updateProductByIndex(index: number, product: PlainProduct) {
      self.products = self.products.map((other, place) => (place === index ? { ...product } : other))
    },
  }))
  .actions((self) => {
    const products = new ProductHelper()
    const categories = new ProductCategoryHelper()

    /** Answers whether all came. */
    const pullProducts = async (isDelta: boolean) => {
      const { authStore, salesStore } = self.rootStore
      const areOldLeft = !isDelta && database().list("Product").length > 0
      const variants: string[] = []
      let isCartConcerned = false
      return pull(self.environment.api, {
        mark: "products_last_updated",
        isFull: !isDelta,
        fetch: (api, since) =>
          api.getProducts(
            isDelta
              ? { from_updatedAt: since, exact_time: true, withDisabledVariants: true }
              : { active: true, disabled: false },
            authStore.updateUi,
          ),
        async store(page) {
          const concerned = [
            ...page.products.filter(isNews("Product")).flatMap(({ variants }) => variants),
            ...page.productVariants.filter(isNews("ProductVariant")),
          ].map(({ _id = "" }) => _id)
          await new ProductVariantHelper().insertOrUpdateProuductVariants(page.productVariants)
          // The variants are stored already: products refer to them by id.
          const named = page.products.map((product) => ({
            ...product,
            variants: product.variants.map(({ _id }) => ({ _id })),
          }))
          if (!(await products.addProductsToRealm(named))) throw new Error("The disk takes no products")
          const ids = page.productVariants.map(({ _id = "" }) => _id)
          variants.push(...ids)
          if (!isCartConcerned && salesStore.isInCart(concerned)) {
            isCartConcerned = true
            await salesStore.setSalesCartChanged(true)
          }
          salesStore.setShouldCallCart(isCartConcerned)
        },
        // A full pull brings only products that are sold: the other ones on the phone aren't sold any more.
        finish(db, received) {
          if (!areOldLeft) return
          db.updateAll("Product", { active: false }, "active == true AND NOT _id IN $0", received)
          db.updateAll("ProductVariant", { disabled: true }, "disabled == false AND NOT _id IN $0", variants)
        },
      })
    }

    return {
      /** Pulls the changed products or, without `isDelta`, all that are sold. Answers whether all came. */
      getAndSaveProducts: flow(function* (isDelta = true): Flow<boolean> {
        self.status = "pending"
        try {
          const isComplete = yield* toGenerator(pullProducts(isDelta))
          self.products = yield* toGenerator(products.listProducts())
          self.productVariants = yield* toGenerator(
            new ProductVariantHelper().getProuductVariants("disabled == false"),
          )
          self.status = "done"
          return isComplete
        } catch (error) {
          self.status = "error"
          reportError("bringing the products", error)
          return false
        }
      }),

      async filterProductsByProductCategory(categoryId: string) {
        await reporting("listing the products of a category", async () => {
          self.updateProducts(await products.filterProducts(categoryId))
          const found = await new ProductSubCategoryHelper().filterSubCategoryProductsByProductCategory(
            categoryId,
          )
          self.updateProductsSubCategories(found.length ? [allSubCategories, ...found] : [])
        })
        self.updateSelectedCategoryId(categoryId)
      },

      async filterProductsBySubCategory(subCategoryId: string) {
        self.updateProducts(await products.filterProducts(self.selectedCategoryId ?? "", subCategoryId))
      },

      async getproductsCategories() {
        await reporting("listing the categories", () =>
          self.following(async () =>
            self.updateproductsCategories([...(await categories.getProductCategories()), allCategories]),
          ),
        )
      },

      async onSearchProducts(
        text: string,
        kind?: string,
        categoryId?: string | null,
        subCategoryId?: string | null,
      ) {
        self.updateProducts(await products.searchProducts(text, kind, categoryId, subCategoryId))
      },

      async onSearchProductCategories(text: string) {
        await reporting("searching the categories", async () =>
          self.updateproductsCategories([...(await categories.search(text)), allCategories]),
        )
      },
    }
  })
