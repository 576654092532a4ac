/** The items of the second list whose `key` also occurs in the first. */
export const crossArray = <Item extends object>(
  first: readonly object[] | null | undefined,
  second: readonly Item[] | null | undefined,
  key: string,
): Item[] => {
  const keyOf = (item: object) => `${Reflect.get(item, key)}`
  const known = new Set(first?.map(keyOf))
  return second?.filter((item) => known.has(keyOf(item))) ?? []
}

type BasketLine = { variant: { variant_id: string }; qty: number; measureunit: { factor: number } }

/** How much of a variant the basket holds, in the variant's base unit. */
export const getVariantQty = (variantId: string, lines: readonly BasketLine[]) =>
  lines
    .filter(({ variant }) => variant.variant_id === variantId)
    .reduce((total, { qty, measureunit }) => total + qty * measureunit.factor, 0)

type Scroll = {
  layoutMeasurement: { width: number }
  contentOffset: { x: number }
  contentSize: { width: number }
}

/** Whether a list that runs sideways is about to end, so that its next page is due. */
export const isCloseToRight = ({ layoutMeasurement, contentOffset, contentSize }: Scroll) =>
  layoutMeasurement.width + contentOffset.x >= contentSize.width - 20

type Source = { readonly source_name?: string | null; readonly values?: { readonly length: number } | null }
export type EmptySource = { sourceName: string; sourceIndex: number }

/** Throws an `EmptySource` for the first source without values. */
export const validatingRetailExecutionsAllSources = (sources: readonly Source[]) => {
  const sourceIndex = sources.findIndex(({ values }) => !values?.length)
  const empty = sources[sourceIndex]
  if (empty) throw { sourceName: empty.source_name ?? "", sourceIndex } satisfies EmptySource
}

/**
 * A list with its next page behind it. What has moved from one page to the next meanwhile stands in it once. A page that
 * brings nothing leaves the list itself: a long list takes another one for news, and asks for more at once.
 */
export const withNextPage = <Row extends object>(
  list: readonly Row[],
  page: readonly Row[],
  key: keyof Row,
) => {
  const known = new Set(list.map((row) => row[key]).filter(Boolean))
  const news = page.filter((row) => !known.has(row[key]))
  return news.length ? [...list, ...news] : list
}
