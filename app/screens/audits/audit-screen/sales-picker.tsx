/*
 * A dropdown made of a button and, while open, a menu laid over whatever is below it. Only the
 * open state lives here. The chosen category belongs to the caller: a choice goes out through
 * onCatgoreyChange and shows up once new props come back.
 */
import { useState } from "react"
import { FlatList, StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { useBackKey } from "../../../components/navigating"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { color, shadows } from "../../../theme"

type Category = { readonly _id: string; readonly name: string | null }

type SalesPickerProps = {
  productsCategoryList: readonly Category[]
  /**
   * Only the label of the button. The highlighted row is found by selectedCategoryId, so the
   * caller has to change both together.
   */
  selectedCategory: string
  selectedCategoryId: string
  onCatgoreyChange: (id: string, name: string) => void
}

/** The chosen category of products. While it is open, the list of the others hangs below it. */
export const SalesPicker = ({
  productsCategoryList,
  selectedCategory,
  selectedCategoryId,
  onCatgoreyChange,
}: SalesPickerProps) => {
  const [isOpen, setIsOpen] = useState(false)
  useBackKey(() => setIsOpen(false), isOpen)
  // Closes the menu before reporting, so it is gone whatever the caller does next. A category
  // without a name is reported with an empty string, and its id still identifies it.
  const choose = ({ _id, name }: Category) => {
    setIsOpen(false)
    onCatgoreyChange(_id, name ?? "")
  }
  // The layer that catches outside taps comes before the list, so the list stays on top of it and
  // its rows can be pressed. It also covers the button, so a tap there while the menu is open
  // lands on the layer and closes the menu too.
  return (
    <View style={styles.place}>
      <Pressable
        role="button"
        aria-label={selectedCategory}
        aria-expanded={isOpen}
        onPress={() => setIsOpen(!isOpen)}
        style={styles.button}
      >
        <Text numberOfLines={1} style={styles.chosen}>
          {selectedCategory}
        </Text>
        <Icon name={isOpen ? "chevron-up" : "chevron-down"} size={20} color={color.dark} />
      </Pressable>
      {isOpen && (
        <>
          <Pressable aria-hidden onPress={() => setIsOpen(false)} style={styles.around} />
          <View role="menu" style={styles.list}>
            <FlatList
              data={productsCategoryList}
              keyExtractor={({ _id }) => _id}
              initialNumToRender={30}
              renderItem={({ item }) => (
                <Pressable
                  role="menuitem"
                  disabled={item._id === selectedCategoryId}
                  onPress={() => choose(item)}
                  style={({ pressed }) => [
                    styles.row,
                    (pressed || item._id === selectedCategoryId) && styles.selected,
                  ]}
                >
                  <Text>{item.name}</Text>
                </Pressable>
              )}
            />
          </View>
        </>
      )}
    </View>
  )
}

/**
 * The zIndex lifts the open menu over siblings that are drawn later. The list's top of 48 is the
 * button's height of 44 plus a space of 4, and 360 holds seven and a half rows of 48 before it
 * scrolls.
 */
const styles = StyleSheet.create({
  place: { flex: 1, zIndex: 1 },
  button: {
    flexDirection: "row",
    alignItems: "center",
    height: 44,
    paddingHorizontal: 12,
    borderRadius: 8,
    backgroundColor: color.light,
  },
  chosen: { flex: 1, fontSize: 16 },
  // The area around the open list: a tap on it closes the list.
  around: { position: "absolute", top: -1000, bottom: -3000, start: -1000, end: -1000 },
  list: {
    position: "absolute",
    top: 48,
    start: 0,
    end: 0,
    maxHeight: 360,
    borderRadius: 8,
    backgroundColor: color.light,
    boxShadow: shadows.floating,
  },
  row: { minHeight: 48, justifyContent: "center", paddingHorizontal: 12 },
  selected: { backgroundColor: color.lightGray },
})
