import { memo, type Ref } from "react"
import { type FlatList, StyleSheet, useWindowDimensions, View } from "react-native"
import { BottomSheet, SheetFlatList, type SheetHandle } from "../../../components/bottom-sheet"
import { Icon } from "../../../components/icon"
import { useFromTop } from "../../../components/long-list"
import { Pressable } from "../../../components/pressable"
import { SearchInput, Text } from "../../../components/text"
import { useSearchIn } from "../../../components/text-input-search"
import { translate } from "../../../i18n"
import { color, typography } from "../../../theme"
import { capitalize } from "../../../utils"
import type { SubCategory } from "./catalogue-search"

export type NamedSubCategory = SubCategory & { readonly name: string }

type OptionsListProps = {
  options: readonly NamedSubCategory[]
  searchForSubCategory: (entry: NamedSubCategory) => void
  selectedSubCategory: string
  color: string
}

/**
 * Shows only one subcategory of a category. The sheet stays open, so that several can be looked at in turn.
 */
export const SubCategoryActionSheet = memo(function SubCategoryActionSheet({
  actionSheetRef,
  ...list
}: OptionsListProps & { actionSheetRef: Ref<SheetHandle> }) {
  const { height } = useWindowDimensions()
  return (
    <BottomSheet ref={actionSheetRef} gestureEnabled containerStyle={{ height: height / 2 }}>
      <OptionsList {...list} />
    </BottomSheet>
  )
})

const OptionsList = ({
  options,
  searchForSubCategory,
  selectedSubCategory,
  color: tint,
}: OptionsListProps) => {
  const { found, setText, wanted } = useSearchIn(options, ({ name }) => name ?? "")
  const list = useFromTop<FlatList>(wanted)
  return (
    <>
      {options.length > 0 && (
        <View style={styles.header}>
          <Text role="heading" tx="salesOrderScreen.selectSubCategories" style={styles.title} />
          <SearchInput
            placeholder={translate("common.search")}
            selectionColor={tint}
            onChangeText={setText}
            hitSlop={6}
            style={styles.search}
          />
          <Icon name="search" color={tint} />
        </View>
      )}
      <SheetFlatList
        ref={list}
        data={found}
        keyExtractor={({ _id }, index) => `${_id}${index}`}
        renderItem={({ item }) => (
          <Pressable
            role="option"
            aria-selected={item._id === selectedSubCategory}
            onPress={() => searchForSubCategory(item)}
            style={[styles.row, item._id === selectedSubCategory && styles.selected]}
          >
            <Text numberOfLines={2} style={styles.name}>
              {capitalize(item.name)}
            </Text>
          </Pressable>
        )}
        keyboardShouldPersistTaps="handled"
        ListEmptyComponent={<Text tx="common.noData" style={styles.empty} />}
      />
    </>
  )
}

const styles = StyleSheet.create({
  header: { flexDirection: "row", alignItems: "center", gap: 8, height: 52, paddingHorizontal: 16 },
  title: { flexShrink: 1, fontFamily: typography.bold, fontSize: 15 },
  search: {
    flex: 1,
    height: 36,
    paddingVertical: 0,
    paddingHorizontal: 10,
    borderRadius: 8,
    backgroundColor: color.lightGray,
  },
  row: { justifyContent: "center", height: 50, paddingHorizontal: 16 },
  selected: { backgroundColor: color.lightGray },
  name: { fontSize: 15, lineHeight: 20 },
  empty: { padding: 32, textAlign: "center" },
})
