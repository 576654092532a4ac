import { database } from "../database/records"

/** The groups within a category. Holds no state: make one where you need it. */
export class ProductSubCategoryHelper {
  async filterSubCategoryProductsByProductCategory(categoryId: string) {
    return database().list("ProductSubCategory", "parent_id == $0", categoryId).slice()
  }
}
