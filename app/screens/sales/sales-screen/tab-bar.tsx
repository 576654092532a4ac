import { useEffect, useRef, useState } from "react"
import { Platform, ScrollView, StyleSheet, useWindowDimensions, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { isRTL, translate } from "../../../i18n"
import { color } from "../../../theme"

type Measured = { left: number; width: number }

/** How far the strip has to be scrolled from its beginning, so that a tab is in the middle. */
export const getScrollAmount = (tab: Measured, rowWidth: number, stripWidth: number, isMirrored: boolean) => {
  const fromStart = isMirrored ? rowWidth - tab.left - tab.width : tab.left
  const furthest = Math.max(rowWidth - stripWidth, 0)
  return Math.min(Math.max(fromStart - (stripWidth - tab.width) / 2, 0), furthest)
}

/** From right to left, a phone still counts from the left end, a browser below zero from the right. */
const asOffset = (amount: number, furthest: number) =>
  !isRTL() ? amount : Platform.OS === "web" ? -amount : furthest - amount

type TabBarProps = {
  titles: readonly string[]
  currentIndex: number
  /** The colour of the mark under the open tab. */
  color: string
  onPress: (index: number) => void
  onPressSubCategories: () => void
}

/** The categories as tabs. The strip scrolls by itself until the open one is in the middle. */
export const TabBar = ({ titles, currentIndex, color: tint, onPress, onPressSubCategories }: TabBarProps) => {
  const strip = useRef<ScrollView>(null)
  const [width, setWidth] = useState(useWindowDimensions().width)
  const tabs = useRef(new Map<number, Measured>())
  const rowWidth = useRef(0)

  useEffect(() => {
    const tab = tabs.current.get(currentIndex)
    // The tab isn't laid out yet. The strip stays at its beginning.
    if (!tab) return
    const amount = getScrollAmount(tab, rowWidth.current, width, isRTL())
    strip.current?.scrollTo({ x: asOffset(amount, Math.max(rowWidth.current - width, 0)), animated: true })
  }, [currentIndex, width])

  return (
    <View style={styles.bar}>
      {titles.length > 0 && (
        <Pressable
          role="button"
          aria-label={translate("salesOrderScreen.selectSubCategories")}
          onPress={onPressSubCategories}
          style={styles.subCategories}
        >
          <Icon type="MaterialCommunityIcons" name="menu" size={24} color={tint} />
        </Pressable>
      )}
      <ScrollView
        ref={strip}
        horizontal
        keyboardShouldPersistTaps="handled"
        showsHorizontalScrollIndicator={false}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      >
        <View
          role="tablist"
          onLayout={({ nativeEvent }) => {
            rowWidth.current = nativeEvent.layout.width
          }}
          style={styles.row}
        >
          {titles.map((title, index) => (
            <Pressable
              key={`${title}${index}`}
              role="tab"
              aria-selected={index === currentIndex}
              onPress={() => onPress(index)}
              onLayout={({ nativeEvent: { layout } }) =>
                tabs.current.set(index, { left: layout.x, width: layout.width })
              }
              style={[styles.tab, index === currentIndex && { borderBottomColor: tint }]}
            >
              <Text style={[styles.title, index === currentIndex && styles.openTitle]}>{title}</Text>
            </Pressable>
          ))}
        </View>
      </ScrollView>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: "row",
    minHeight: 48,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.lighterGrey,
  },
  subCategories: { width: 44, alignItems: "center", justifyContent: "center" },
  row: { flexDirection: "row" },
  tab: {
    alignItems: "center",
    justifyContent: "center",
    minWidth: 48,
    paddingHorizontal: 14,
    borderBottomWidth: 2,
    borderBottomColor: "transparent",
  },
  title: { fontSize: 15, color: "#9e9e9e" },
  openTitle: { color: color.blackDark },
})
