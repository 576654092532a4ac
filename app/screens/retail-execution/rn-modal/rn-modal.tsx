import { Fragment, memo, type ReactNode, useEffect, useRef } from "react"
import { StyleSheet, useWindowDimensions, View } from "react-native"
import { BottomSheet, SheetFlatList, type SheetHandle } from "../../../components/bottom-sheet"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { color } from "../../../theme"

type RNModalProps<Item> = {
  isVisible: boolean
  /** Has to set `isVisible` to false: the panel itself only slides out of sight. */
  onClose: () => void
  title: string
  data: readonly Item[]
  renderItem: (item: Item, index: number) => ReactNode
  /** Elements that open over the list, such as a photo. */
  children?: ReactNode
}

/** A list with a title that slides up from the bottom and leaves the top of the screen free. */
export const RNModal = memo(function RNModal<Item>({ isVisible, ...panel }: RNModalProps<Item>) {
  return isVisible ? <Panel {...panel} /> : null
}) as <Item>(props: RNModalProps<Item>) => ReactNode

const Panel = <Item,>(props: Omit<RNModalProps<Item>, "isVisible">) => {
  const { onClose, title, data, renderItem, children } = props
  const { height } = useWindowDimensions()
  const sheet = useRef<SheetHandle>(null)
  useEffect(() => sheet.current?.show(), [])
  return (
    <BottomSheet ref={sheet} gestureEnabled onClose={onClose} containerStyle={{ height: height * 0.8 }}>
      <View style={styles.head}>
        <View style={styles.bar} />
        <Text role="heading" numberOfLines={2} style={styles.title}>
          {title}
        </Text>
        <View style={styles.bar} />
        <Pressable role="button" onPress={() => sheet.current?.hide()} style={styles.close}>
          <Icon name="close" size={20} color={color.palette.grey_600} />
          <Text tx="common.close" style={styles.closeText} />
        </Pressable>
      </View>
      <SheetFlatList
        data={data}
        keyExtractor={(_item, index) => `${index}`}
        renderItem={({ item, index }) => <Fragment>{renderItem(item, index)}</Fragment>}
        ItemSeparatorComponent={() => <View style={styles.line} />}
        contentContainerStyle={styles.list}
      />
      {children}
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  head: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    minHeight: 56,
    paddingStart: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: color.line,
  },
  bar: { width: 12, height: 3, borderRadius: 2, backgroundColor: color.primary },
  title: { flexShrink: 1, fontSize: 16, fontWeight: "bold" },
  close: {
    flexDirection: "row",
    alignItems: "center",
    gap: 4,
    minHeight: 48,
    marginStart: "auto",
    paddingHorizontal: 16,
  },
  closeText: { color: color.palette.grey_600 },
  line: { height: StyleSheet.hairlineWidth, backgroundColor: color.line },
  list: { paddingBottom: 32 },
})
