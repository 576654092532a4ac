/*
 * A full-window list with a search field lets the user tick items and submit them together.
 * Nothing is held here: typed text and pressed rows go to the caller, which answers with new
 * `searchTerm` and `items`. Submitting collects the ticked entries from the items as they are at
 * that moment.
 */
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { FloatingButton, ROOM_FOR_FLOATING_BUTTON } from "../../../../components/floating-button"
import { FullWindow } from "../../../../components/full-window"
import { LongList } from "../../../../components/long-list"
import { ScreenHeader } from "../../../../components/screen-header"
import { TextInputSearch } from "../../../../components/text-input-search"
import { translate } from "../../../../i18n"
import { color } from "../../../../theme"
import { MultiSelectItem, type Selectable } from "./multi-select-item"

type MultiSelectModalProps<Item extends Selectable> = {
  isVisible: boolean
  headerTitle: string
  /**
   * Submitting looks through these items and no others, so a ticked entry that the caller leaves
   * out while searching is not in the result. With the first and third of three ticked,
   * `handleSubmitPress` gets those two in list order; with none ticked it gets an empty array.
   */
  items: readonly Item[]
  /** The field that identifies an item. */
  id: keyof Item & string
  /** The field that is shown. */
  name: keyof Item & string
  searchTerm: string
  handleSearch: (text: string) => void
  selectItem: (item: Item) => void
  handleSubmitPress: (selected: Item[]) => void
  closeModal: () => void
}

/** Selects several entries of a long list. The caller holds the selection and does the search. */
export const MultiSelectModal = <Item extends Selectable>(props: MultiSelectModalProps<Item>) => {
  const { isVisible, headerTitle, items, id, name, searchTerm, handleSearch, closeModal } = props
  const { bottom } = useSafeAreaInsets()
  // Closing unmounts the search field and the list, so the scroll position is lost, while the
  // search term and the ticks survive with the caller.
  if (!isVisible) return null
  return (
    <FullWindow onBack={closeModal}>
      <View role="dialog" style={[styles.page, { paddingBottom: bottom }]}>
        <ScreenHeader title={headerTitle} isTitleCentered onBack={closeModal} />
        <TextInputSearch
          placeholder={translate("common.search")}
          value={searchTerm}
          onChangeText={handleSearch}
        />
        <LongList
          data={items as Item[]}
          keyExtractor={(item) => String(item[id])}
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

/**
 * The room below the list lets its last row be scrolled clear of the floating button.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: color.background },
  list: { paddingBottom: ROOM_FOR_FLOATING_BUTTON },
})
