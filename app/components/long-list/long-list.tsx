import { FlashList, type FlashListProps, type FlashListRef } from "@shopify/flash-list"
import type { RefObject } from "react"
import { coverable } from "./covered"
import { useFromTop } from "./use-from-top"

type LongListProps<Item> = FlashListProps<Item> & {
  ref?: RefObject<FlashListRef<Item> | null>
  /**
   * What the rows are the result of, such as a searched text. When it changes, the list scrolls to its top.
   */
  question?: unknown
}

/** A list that draws only the rows near the screen. */
export const LongList = <Item,>({ ref, question, ...list }: LongListProps<Item>) => (
  <FlashList
    // Otherwise the list would keep its first row in place, and hide a new payment that is added above it.
    maintainVisibleContentPosition={{ disabled: true }}
    keyboardShouldPersistTaps="handled"
    {...coverable}
    {...list}
    ref={useFromTop(question, ref)}
  />
)
