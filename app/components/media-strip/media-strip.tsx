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

/** Pictures and files side by side. An arrow tells that there are more, until one has seen the last. */
export const MediaStrip = <Item extends { readonly _id: string }>({
  items,
  renderItem,
  style,
}: MediaStripProps<Item>) => {
  // The list whose end is in sight: with another list, one has to look again.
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

/** A row written from right to left ends where a phone counts 0; a browser counts down from 0 towards it. */
const isNearEnd = (scroll: NativeScrollEvent) => {
  const { contentOffset, contentSize, layoutMeasurement } = scroll
  if (!isRTL()) return isCloseToRight(scroll)
  const x =
    Platform.OS === "web" ? -contentOffset.x : contentSize.width - layoutMeasurement.width - contentOffset.x
  return isCloseToRight({ contentSize, layoutMeasurement, contentOffset: { x } })
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", width: "100%", marginVertical: 10 },
  // Marks at the corners of a tile stand out over it.
  tiles: { gap: 10, paddingTop: 8, paddingEnd: 8 },
})
