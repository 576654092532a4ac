import { database } from "../database/records"

/** The groups of products. Holds no state: make one where you need it. */
export class ProductCategoryHelper {
  async getProductCategories() {
    return database().list("ProductCategory").slice()
  }

  async search(text: string) {
    return database().list("ProductCategory", "name LIKE[c] $0", `*${text}*`).slice()
  }
}
