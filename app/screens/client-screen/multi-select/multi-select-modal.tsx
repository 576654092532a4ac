/*
 * Covers the window with a searchable list in which several entries can be ticked. It keeps no
 * state: a press on a row goes to `selectItem` and typed text to `handleSearch`, and the host
 * answers with new `items` and a new `searchTerm`. Submitting collects the ticked entries out of
 * `items` at the moment of the press and hands them over. Closing is left to the host, which has
 * to set `isVisible`.
 */
import { FlashList } from "@shopify/flash-list"
import { Pressable, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { FloatingButton } from "../../../components/floating-button"
import { FullWindow } from "../../../components/full-window"
import { Icon } from "../../../components/icon"
import { Text } from "../../../components/text"
import { TextInputSearch } from "../../../components/text-input-search"
import { isRTL, translate } from "../../../i18n"
import { color } from "../../../theme"
import { MultiSelectItem, type Selectable } from "./multi-select-item"

type MultiSelectModalProps<Item extends Selectable> = {
  isVisible: boolean
  headerTitle: string
  /**
   * Both the rows and the submitted selection come from this list. If three items are ticked and
   * the host passes only two of them while a search is on, two are submitted.
   */
  items: readonly Item[]
  /** The field that identifies an item. */
  id: keyof Item & string
  /** The field that is shown. */
  name: keyof Item & string
  searchTerm: string
  handleSearch: (text: string) => void
  selectItem: (item: Item) => void
  /**
   * Gets the items themselves, in list order. The button isn't disabled while nothing is ticked,
   * so the array can be empty.
   */
  handleSubmitPress: (selected: Item[]) => void
  /**
   * Called by the back arrow and by the window's own `onBack`. Nothing is submitted on this way
   * out.
   */
  closeModal: () => void
}

/** Asks for some out of a long list. What is selected and found is the host's. */
export const MultiSelectModal = <Item extends Selectable>(props: MultiSelectModalProps<Item>) => {
  const { isVisible, headerTitle, items, id, name, searchTerm, handleSearch, closeModal } = props
  const { top, bottom } = useSafeAreaInsets()
  // Stands after the hook, because hooks have to run in the same order on every render. Returning
  // null also unmounts the list, so it begins at the top when it is opened again.
  if (!isVisible) return null
  return (
    <FullWindow onBack={closeModal}>
      <View role="dialog" style={[styles.page, { paddingTop: top, paddingBottom: bottom }]}>
        <View style={styles.header}>
          <Pressable
            role="button"
            aria-label={translate("common.back")}
            onPress={closeModal}
            style={styles.back}
          >
            <Icon name={isRTL() ? "arrow-forward" : "arrow-back"} />
          </Pressable>
          <Text role="heading" numberOfLines={1} style={styles.title}>
            {headerTitle}
          </Text>
          <View style={styles.back} />
        </View>
        <TextInputSearch
          placeholder={translate("common.search")}
          value={searchTerm}
          onChangeText={handleSearch}
        />
        <FlashList
          data={items as Item[]}
          keyExtractor={(item) => String(item[id])}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={styles.list}
          renderItem={({ item }) => (
            <MultiSelectItem
              item={item}
              name={name}
              isSelected={item.isSelected}
              onPress={props.selectItem}
            />
          )}
        />
        <FloatingButton
          iconName="checkmark"
          iconType="Ionicons"
          color={color.orangeColor}
          label={translate("common.submit")}
          onPress={() => props.handleSubmitPress(items.filter(({ isSelected }) => isSelected))}
        />
      </View>
    </FullWindow>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: color.background },
  header: { flexDirection: "row", alignItems: "center", height: 56 },
  back: { alignItems: "center", justifyContent: "center", width: 56, height: 56 },
  title: { flex: 1, fontSize: 18, lineHeight: 26, fontWeight: "bold", textAlign: "center" },
  // The last row can be scrolled above the button.
  list: { paddingBottom: 96 },
})
