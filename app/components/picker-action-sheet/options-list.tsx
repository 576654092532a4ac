import { memo, useCallback, useMemo, useRef, useState } from "react"
import { ActivityIndicator, type FlatList, StyleSheet, View } from "react-native"
import { isRTL, translate } from "../../i18n"
import { color, typography } from "../../theme"
import { SheetFlatList } from "../bottom-sheet"
import { Button } from "../button"
import { Icon } from "../icon"
import { useFromTop } from "../long-list"
import { RadioButton } from "../radio-button"
import { SearchInput, Text } from "../text"
import { useSearchIn } from "../text-input-search"
import { optionLabel, optionWords, type PickerOption, toggledSelection } from "./options"

export type OptionsListProps<Option extends PickerOption> = {
  options?: Option[]
  isMultiSelect?: boolean
  /** The kind of the options. A list of the kind "chain" asks for further pages. */
  title: string
  hasPages?: boolean
  getPage?: (page: number) => void
  isLoading?: boolean
  /** The colour of the marks, the cursor and the button. */
  color: string
  submitBtn: (selection: Option[]) => void
}

const rowHeight = 56

/** A searchable list of options, for one choice or several. */
export const OptionsList = memo(function OptionsList<Option extends PickerOption>({
  options = [],
  isMultiSelect = false,
  title,
  hasPages,
  getPage,
  isLoading,
  color: accent,
  submitBtn,
}: OptionsListProps<Option>) {
  const [selection, setSelection] = useState(() => options.filter((option) => option.is_selected))
  const { found, setText, wanted } = useSearchIn(options, optionWords)
  const list = useFromTop<FlatList>(wanted)
  const page = useRef(1)

  const selectedIds = useMemo(() => new Set(selection.map(({ _id }) => _id)), [selection])
  const toggle = useCallback(
    (option: Option) => setSelection((current) => toggledSelection(current, option, isMultiSelect)),
    [isMultiSelect],
  )

  const getNextPage = () => {
    if (title === "chain" && options.length) getPage?.(page.current++)
  }

  return (
    <View style={styles.list}>
      <View style={styles.header}>
        <Text role="heading" style={styles.title}>
          {translate(`clientDetails.${title}`, { defaultValue: title })}
        </Text>
        <SearchInput
          placeholder={translate("common.search")}
          selectionColor={accent}
          onChangeText={setText}
          hitSlop={9}
          style={styles.search}
        />
        <View style={styles.glass}>
          <Icon name="search" size={24} color={accent} />
        </View>
      </View>
      <SheetFlatList
        ref={list}
        style={styles.list}
        data={found}
        keyExtractor={(option, index) => `${option._id}${index}`}
        renderItem={({ item }) => (
          <OptionRow option={item} isSelected={selectedIds.has(item._id)} color={accent} onToggle={toggle} />
        )}
        getItemLayout={(_, index) => ({ length: rowHeight, offset: rowHeight * index, index })}
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
        nestedScrollEnabled
        onEndReachedThreshold={1}
        onEndReached={getNextPage}
        ListEmptyComponent={isLoading ? null : <Text tx="common.noData" style={styles.empty} />}
        ListFooterComponent={
          <View style={styles.footer}>{hasPages && isLoading && <ActivityIndicator color={accent} />}</View>
        }
      />
      <View style={styles.bar}>
        <Button
          tx="common.submit"
          color={accent}
          onPress={() => submitBtn(selection)}
          style={styles.submit}
          textStyle={styles.submitText}
        />
      </View>
    </View>
  )
}) as <Option extends PickerOption>(props: OptionsListProps<Option>) => React.ReactNode

type OptionRowProps<Option> = {
  option: Option
  isSelected: boolean
  color: string
  onToggle: (option: Option) => void
}

const OptionRow = memo(function OptionRow<Option extends PickerOption>({
  option,
  isSelected,
  color: accent,
  onToggle,
}: OptionRowProps<Option>) {
  const label = optionLabel(option, isRTL())
  return (
    <View style={styles.row}>
      <Text style={styles.label} numberOfLines={2}>
        {label}
      </Text>
      <RadioButton
        selected={isSelected}
        color={accent}
        label={label}
        onPressIn={() => onToggle(option)}
        style={styles.mark}
      />
    </View>
  )
}) as <Option extends PickerOption>(props: OptionRowProps<Option>) => React.ReactNode

const styles = StyleSheet.create({
  list: { flex: 1 },
  header: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    height: 50,
    paddingStart: 16,
    backgroundColor: color.lightGray,
  },
  title: { fontFamily: typography.thin, fontSize: 16 },
  search: {
    flex: 1,
    height: 32,
    paddingVertical: 0,
    paddingHorizontal: 10,
    borderRadius: 8,
    backgroundColor: color.light,
    fontFamily: typography.thin,
  },
  glass: { width: 40, height: 40, alignItems: "center", justifyContent: "center" },
  row: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    height: rowHeight,
    paddingStart: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: color.line,
  },
  label: { maxWidth: "68%", fontFamily: typography.thin, fontSize: 14, lineHeight: 20 },
  // The whole end of the row can be pressed.
  mark: { width: "30%", height: rowHeight, paddingEnd: "2%" },
  empty: { padding: 24, textAlign: "center", color: color.palette.grey_600 },
  footer: { height: 64, alignItems: "center", justifyContent: "center" },
  bar: {
    alignItems: "center",
    justifyContent: "center",
    paddingVertical: 12,
    backgroundColor: color.background,
  },
  submit: { width: 300, borderRadius: 30 },
  submitText: { fontFamily: typography.thin, color: color.light },
})
