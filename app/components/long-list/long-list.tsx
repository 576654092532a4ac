import { FlashList, type FlashListProps, type FlashListRef } from "@shopify/flash-list"
import type { RefObject } from "react"
import { coverable } from "./covered"
import { useFromTop } from "./use-from-top"

type LongListProps<Item> = FlashListProps<Item> & {
  ref?: RefObject<FlashListRef<Item> | null>
  /** What the rows answer, such as a searched text. */
  question?: unknown
}

/** Rows that are drawn only near the screen. */
export const LongList = <Item,>({ ref, question, ...list }: LongListProps<Item>) => (
  <FlashList
    // Left alone, the list stays at the row that was its first, and hides a payment that was just taken above it.
    maintainVisibleContentPosition={{ disabled: true }}
    keyboardShouldPersistTaps="handled"
    {...coverable}
    {...list}
    ref={useFromTop(question, ref)}
  />
)
