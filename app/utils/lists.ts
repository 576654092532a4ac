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

type Scroll = {
  layoutMeasurement: { width: number }
  contentOffset: { x: number }
  contentSize: { width: number }
}

/** Whether a horizontal list is nearly scrolled to its end, so that its next page is due. */
export const isCloseToRight = ({ layoutMeasurement, contentOffset, contentSize }: Scroll) =>
  layoutMeasurement.width + contentOffset.x >= contentSize.width - 20

/**
 * Replaces the first page of a list and keeps the pages after it, so that the scroll position stays. Answers
 * undefined when the new page has no row of the old list: rows between the two could be missing.
 */
export const withFirstPage = <Row extends object>(
  list: readonly Row[],
  page: readonly Row[],
  key: keyof Row,
) => {
  const renewed = new Set(page.map((row) => row[key]))
  // A row without a key can only be recognised by its position.
  const rest = list.filter((row, place) => (row[key] ? !renewed.has(row[key]) : place >= page.length))
  return rest.length < list.length ? [...page, ...rest] : undefined
}

/**
 * Adds the next page to a list, without rows that are in it already. Where nothing is new, the answer is the
 * same list object: a long list takes another one for new rows and asks for the next page at once.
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
