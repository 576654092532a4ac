import { searchable } from "../../../utils"
import type { Product } from "./awsome-product"
import type { Section } from "./section-rows"

export type Catalogue = readonly Section<Product>[]
export type SubCategory = { readonly _id: string; readonly parent_id: string | null }

/** The products as they are to be read, each category by itself. */
export const inOrder = (catalogue: Catalogue): Catalogue =>
  catalogue.map(({ title, data }) => ({
    title,
    data: [...data].sort((one, other) => one.position - other.position),
  }))

/** The sections with those products that pass. Of two that are called the same, one is left. */
const narrowed = (catalogue: Catalogue, isWanted: (product: Product) => boolean): Catalogue => {
  const sections = new Map<string, Product[]>()
  for (const { title, data } of catalogue) {
    const found = data.filter(isWanted)
    if (found.length) sections.set(title, [...(sections.get(title) ?? []), ...found])
  }
  return Array.from(sections, ([title, data]) => ({ title, data }))
}

/** By a part of a name, a number or a barcode, also of a variant. What finds nothing leaves everything. */
export const findProducts = (catalogue: Catalogue, text: string) => {
  const wanted = searchable(text).trim()
  const found = wanted ? narrowed(catalogue, ({ searchText }) => searchText.includes(wanted)) : []
  return found.length ? found : catalogue
}

/** The entry for all has no category, and leaves everything. */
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
