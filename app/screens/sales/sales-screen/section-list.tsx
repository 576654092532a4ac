import { type ReactElement, useEffect, useMemo, useRef, useState } from "react"
import { FlatList, StyleSheet, View, type ViewToken } from "react-native"
import { useFromTop } from "../../../components/long-list"
import { Text } from "../../../components/text"
import { endsTyping } from "../../../platform/typing"
import { color, typography } from "../../../theme"
import { heights, layOut, type Row, type Section } from "./section-rows"
import { TabBar } from "./tab-bar"

/** A list that hasn't moved for this long has stopped. */
const restMs = 150

type SectionListProps<Item> = {
  sections: readonly Section<Item>[]
  /** The search that led to these sections. If it changes, the list returns to its top. */
  question: string
  keyOf: (item: Item) => string
  renderItem: (item: Item) => ReactElement
  ListEmptyComponent: ReactElement
  color: string
  onPressSubCategories: (section: number) => void
}

/** Sections below a bar of tabs. The bar follows the scrolling, and a tab scrolls to its section. */
export function SectionList<Item>({
  sections,
  question,
  keyOf,
  renderItem,
  ListEmptyComponent,
  color: tint,
  onPressSubCategories,
}: SectionListProps<Item>) {
  const { rows, layouts, starts } = useMemo(() => layOut(sections), [sections])
  const titles = useMemo(() => sections.map(({ title }) => title), [sections])
  const list = useFromTop<FlatList<Row<Item>>>(question)
  const [currentIndex, setCurrentIndex] = useState(0)
  // There may be fewer sections than before.
  const shownIndex = Math.min(currentIndex, Math.max(sections.length - 1, 0))

  /**
   * Set while the list scrolls to the section of a tab, so that the sections on the way don't change the tab.
   */
  const running = useRef<ReturnType<typeof setTimeout>>(undefined)
  /** The indexes of the visible sections, from the top. */
  const visible = useRef<readonly number[]>([])
  const arrive = () => {
    clearTimeout(running.current)
    running.current = undefined
    // The user may have scrolled elsewhere meanwhile.
    setCurrentIndex((index) => (visible.current.includes(index) ? index : (visible.current[0] ?? index)))
  }
  const keepRunning = () => {
    clearTimeout(running.current)
    running.current = setTimeout(arrive, restMs)
  }
  useEffect(() => () => clearTimeout(running.current), [])

  const onPressTab = (index: number) => {
    setCurrentIndex(index)
    keepRunning()
    const offset = layouts[starts[index] ?? 0]?.offset ?? 0
    list.current?.scrollToOffset({ offset, animated: true })
  }
  const [onViewableItemsChanged] = useState(
    () =>
      ({ viewableItems }: { viewableItems: ViewToken<Row<Item>>[] }) => {
        visible.current = viewableItems.map(({ item }) => item.section)
        const [first] = visible.current
        if (first !== undefined && running.current === undefined) setCurrentIndex(first)
      },
  )

  return (
    <View style={styles.list}>
      <TabBar
        titles={titles}
        currentIndex={shownIndex}
        color={tint}
        onPress={onPressTab}
        onPressSubCategories={() => onPressSubCategories(shownIndex)}
      />
      <FlatList
        ref={list}
        data={rows}
        keyExtractor={(row, index) => (row.kind === "item" ? keyOf(row.item) : "") + index}
        renderItem={({ item: row }) => <SectionRow row={row} renderItem={renderItem} />}
        getItemLayout={(_, index) => layouts[index] ?? { length: 0, offset: 0, index }}
        viewabilityConfig={viewability}
        onViewableItemsChanged={onViewableItemsChanged}
        onScroll={() => running.current && keepRunning()}
        onScrollBeginDrag={arrive}
        scrollEventThrottle={32}
        initialNumToRender={12}
        removeClippedSubviews
        keyboardShouldPersistTaps="handled"
        {...endsTyping}
        showsVerticalScrollIndicator={false}
        ListEmptyComponent={ListEmptyComponent}
        ListFooterComponent={<View style={styles.end} />}
      />
    </View>
  )
}

const viewability = { itemVisiblePercentThreshold: 10, minimumViewTime: 10 }

type SectionRowProps<Item> = { row: Row<Item>; renderItem: (item: Item) => ReactElement }

function SectionRow<Item>({ row, renderItem }: SectionRowProps<Item>) {
  if (row.kind === "gap") return <View style={{ height: row.height }} />
  if (row.kind === "title")
    return (
      <View style={styles.title}>
        <Text role="heading" numberOfLines={1} style={styles.titleText}>
          {row.title}
        </Text>
      </View>
    )
  return <View style={[styles.item, !row.isLast && styles.lined]}>{renderItem(row.item)}</View>
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  title: {
    justifyContent: "center",
    height: heights.title,
    paddingHorizontal: 16,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: color.lighterGrey,
  },
  titleText: { fontFamily: typography.bold, fontSize: 16, lineHeight: 24 },
  item: { height: heights.item },
  lined: {
    height: heights.item + heights.betweenItems,
    borderBottomWidth: heights.betweenItems,
    borderBottomColor: color.lighterGrey,
  },
  // Room for the button over the end of the list.
  end: { height: 200 },
})
