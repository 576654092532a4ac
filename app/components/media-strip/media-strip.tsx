import { Fragment, type ReactNode, useState } from "react"
import {
  type NativeScrollEvent,
  Platform,
  ScrollView,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from "react-native"
import { isRTL } from "../../i18n"
import { color } from "../../theme"
import { isCloseToRight } from "../../utils/lists"
import { Icon } from "../icon"

type MediaStripProps<Item> = {
  items: readonly Item[]
  renderItem: (item: Item) => ReactNode
  style?: StyleProp<ViewStyle>
}

/**
 * Pictures and files side by side. An arrow shows that there are more, until the user has scrolled to the
 * end.
 */
export const MediaStrip = <Item extends { readonly _id: string }>({
  items,
  renderItem,
  style,
}: MediaStripProps<Item>) => {
  // The list that was scrolled to its end. For another list, the arrow shows again.
  const [seenToEnd, setSeenToEnd] = useState<readonly Item[]>()
  const hasMore = items.length > 4 && seenToEnd !== items
  return (
    <View style={[styles.row, style]}>
      <ScrollView
        horizontal
        keyboardShouldPersistTaps="handled"
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={100}
        onScroll={({ nativeEvent }) => setSeenToEnd(isNearEnd(nativeEvent) ? items : undefined)}
        contentContainerStyle={styles.tiles}
      >
        {items.map((item) => (
          <Fragment key={item._id}>{renderItem(item)}</Fragment>
        ))}
      </ScrollView>
      {hasMore && <Icon name="chevron-forward" color={color.palette.grey_600} />}
    </View>
  )
}

/**
 * In Arabic, a phone's scroll position is 0 at the end of the row. A browser's is 0 at the start, and then
 * negative.
 */
const isNearEnd = (scroll: NativeScrollEvent) => {
  const { contentOffset, contentSize, layoutMeasurement } = scroll
  if (!isRTL()) return isCloseToRight(scroll)
  const x =
    Platform.OS === "web" ? -contentOffset.x : contentSize.width - layoutMeasurement.width - contentOffset.x
  return isCloseToRight({ contentSize, layoutMeasurement, contentOffset: { x } })
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", width: "100%", marginVertical: 10 },
  // Room for buttons that stand out over the corners of a tile.
  tiles: { gap: 10, paddingTop: 8, paddingEnd: 8 },
})
