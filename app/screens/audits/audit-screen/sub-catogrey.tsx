/*
 * Draws subcategories as a row of chips that scrolls sideways. It keeps no selection: a press
 * reports the ids, and the highlight moves when the caller passes a new selectedSubCategory.
 */
import { ScrollView, StyleSheet } from "react-native"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { color } from "../../../theme"
import { capitalize } from "../../../utils"

type SubCategory = { readonly _id: string; readonly name: string | null; readonly parent_id?: string | null }

type SubCatogreyProps = {
  productsSubCategory: readonly SubCategory[]
  /**
   * An id that matches no chip leaves them all plain and pressable.
   */
  selectedSubCategory: string
  /** The colour of the chosen chip. */
  boxColor: string
  /**
   * The parent's id comes first; it is an empty string when the subcategory has none.
   */
  onSubCategoryPressed: (categoryId: string, subCategoryId: string) => void
}

/** The subcategories of a category, in one line. */
export const SubCatogrey = ({
  productsSubCategory,
  selectedSubCategory,
  boxColor,
  onSubCategoryPressed,
}: SubCatogreyProps) => (
  <ScrollView
    horizontal
    role="tablist"
    showsHorizontalScrollIndicator={false}
    style={styles.line}
    contentContainerStyle={styles.chips}
  >
    {productsSubCategory.map(({ _id, name, parent_id }) => {
      // The chosen chip is disabled, so pressing it again reports nothing.
      const isSelected = _id === selectedSubCategory
      return (
        <Pressable
          key={_id}
          role="tab"
          aria-selected={isSelected}
          disabled={isSelected}
          onPress={() => onSubCategoryPressed(parent_id ?? "", _id)}
          style={[styles.chip, isSelected && { backgroundColor: boxColor }]}
        >
          <Text style={isSelected && styles.selected}>{capitalize(name ?? "")}</Text>
        </Pressable>
      )
    })}
  </ScrollView>
)

/**
 * A ScrollView grows by default and would take the free height of a column; the zeros keep it as
 * high as its chips.
 */
const styles = StyleSheet.create({
  line: { flexGrow: 0, flexShrink: 0 },
  chips: { gap: 8, paddingHorizontal: 16, paddingVertical: 8 },
  chip: {
    minHeight: 44,
    justifyContent: "center",
    paddingHorizontal: 16,
    borderRadius: 22,
    backgroundColor: color.greyBackground,
  },
  selected: { color: color.light },
})
