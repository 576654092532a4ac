import { observer } from "mobx-react-lite"
import type { ReactNode } from "react"
import { FlatList, type FlatListProps, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import type { TxKey } from "../../i18n"
import { type RootStore, useStores } from "../../models"
import { color } from "../../theme"
import { NoData } from "../no-data"
import { Pressable } from "../pressable"
import { ScreenHeader } from "../screen-header"
import { Text } from "../text"

type Category = RootStore["storeCheckStore"]["availabiltyMslCategories"][number]

type MslListProps = Pick<FlatListProps<Category>, "refreshControl" | "ListEmptyComponent"> & {
  titleTx: TxKey
  /** How many lines a name may take. */
  lines?: number
  /** Draws what stands at the end of a category's row. */
  mark: (category: Category) => ReactNode
  /** Whether nothing is left to do in a category: then its row can't be pressed. */
  isOver?: (category: Category) => boolean
  onPress: (category: Category) => unknown
}

/** The screen on which one of the client's must-stock lists is chosen. */
export const MslList = observer(function MslList({
  titleTx,
  lines = 1,
  mark,
  isOver,
  onPress,
  ...list
}: MslListProps) {
  const { bottom } = useSafeAreaInsets()
  const { availabiltyMslCategories } = useStores().storeCheckStore
  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx={titleTx} />
      <FlatList
        ListEmptyComponent={NoData}
        {...list}
        data={availabiltyMslCategories}
        // `mark` reads more than the categories: without this, the rows would keep their old marks.
        extraData={mark}
        keyExtractor={({ _id }) => _id}
        renderItem={({ item }) => (
          <Pressable
            role="button"
            disabled={isOver?.(item)}
            onPress={() => onPress(item)}
            style={({ pressed }) => [styles.row, pressed && styles.pressed]}
          >
            <Text numberOfLines={lines} style={styles.name}>
              {item.name}
            </Text>
            {mark(item)}
          </Pressable>
        )}
        contentContainerStyle={[styles.list, { paddingBottom: bottom + 24 }]}
      />
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  list: { flexGrow: 1 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 56,
    paddingVertical: 4,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  pressed: { backgroundColor: color.greyBackground },
  name: { flex: 1, fontSize: 16 },
})
