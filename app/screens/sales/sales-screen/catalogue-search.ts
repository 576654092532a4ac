import { searchable } from "../../../utils"
import type { Product } from "./awsome-product"
import type { Section } from "./section-rows"

export type Catalogue = readonly Section<Product>[]
export type SubCategory = { readonly _id: string; readonly parent_id: string | null }

/** The products of each category, sorted by their position. */
export const inOrder = (catalogue: Catalogue): Catalogue =>
  catalogue.map(({ title, data }) => ({
    title,
    data: [...data].sort((one, other) => one.position - other.position),
  }))

/** The matching products. Sections with the same title are merged. */
const narrowed = (catalogue: Catalogue, isWanted: (product: Product) => boolean): Catalogue => {
  const sections = new Map<string, Product[]>()
  for (const { title, data } of catalogue) {
    const found = data.filter(isWanted)
    if (found.length) sections.set(title, [...(sections.get(title) ?? []), ...found])
  }
  return Array.from(sections, ([title, data]) => ({ title, data }))
}

/** Searches by a part of a name, number or barcode, also of a variant. Without a match, all products stay. */
export const findProducts = (catalogue: Catalogue, text: string) => {
  const wanted = searchable(text).trim()
  const found = wanted ? narrowed(catalogue, ({ searchText }) => searchText.includes(wanted)) : []
  return found.length ? found : catalogue
}

/** Only the products of a subcategory. The entry "all" has no category, and keeps all products. */
export const inSubCategory = (catalogue: Catalogue, { _id, parent_id }: SubCategory) => {
  const found =
    parent_id === null
      ? []
      : narrowed(
          catalogue,
          ({ category, sub_category }) =>
            category?._id === parent_id && sub_category.some((sub) => sub._id === _id),
        )
  return found.length ? found : catalogue
}
