import { type ReactNode, useRef, useState } from "react"
import { ScrollView, StyleSheet, useWindowDimensions, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { BottomSheet, type SheetHandle } from "../../components/bottom-sheet"
import { Button } from "../../components/button"
import { HeaderAction } from "../../components/header-controls"
import { Icon } from "../../components/icon"
import { useLoading } from "../../components/loading"
import { useNavigation } from "../../components/navigating"
import { Pressable } from "../../components/pressable"
import { RadioMark } from "../../components/radio-button"
import { ScreenHeader } from "../../components/screen-header"
import { Text } from "../../components/text"
import { TickRow } from "../../components/tick-row"
import { type TxKey, translate } from "../../i18n"
import { color, tailwindPalette, typography } from "../../theme"
import { reporting } from "../../utils"
import { ChoiceList, ChoiceNote, type Choices as Offered } from "./choice-list"

/** A row of the filter in which several values can be chosen. */
type Several = {
  /** The key of the filter that holds the chosen values. */
  readonly key: string
}
/** A row of the filter in which one value can be chosen, such as the order of the list. */
type One<Filter> = {
  readonly key: string
  /** The text of the chosen value. */
  readonly shown: (filter: Filter) => string | undefined
  readonly chosen: (filter: Filter) => string | undefined
  readonly choose: (filter: Filter, value: string) => Filter
  /** Removes the choice. Without it, one value is always chosen. */
  readonly clear?: (filter: Filter) => Filter
  /** Shown above the choices. */
  readonly head?: (filter: Filter, change: (filter: Filter) => void) => ReactNode
}
export type FilterRow<Filter> = (Several | One<Filter>) & {
  readonly label: TxKey
  /** Finds the choices when the row is opened. */
  readonly choices: (filter: Filter) => Promise<Offered> | Offered
}

type RecordFiltersProps<Filter> = {
  /** The id of the sheet with the choices. */
  id: string
  rows: readonly FilterRow<Filter>[]
  /** The present filter. The screen edits a copy, so going back changes nothing. */
  applied: Filter
  /** The filter that "Clear filters" applies. */
  none: Filter
  canApply?: (filter: Filter) => boolean
  /** The screen closes once it has succeeded. */
  onApply: (filter: Filter) => Promise<unknown>
}

const listOf = (filter: object, key: string): readonly string[] => Reflect.get(filter, key) ?? []

const without = <Filter extends object>(filter: Filter, key: string) =>
  Object.fromEntries(Object.entries(filter).filter(([other]) => other !== key)) as Filter

/** The filter of a list of records, with a row for each property. */
export const RecordFilters = <Filter extends object>({
  id,
  rows,
  applied,
  none,
  canApply = () => true,
  onApply,
}: RecordFiltersProps<Filter>) => {
  const { bottom } = useSafeAreaInsets()
  const { height } = useWindowDimensions()
  const navigation = useNavigation()
  const sheet = useRef<SheetHandle>(null)
  const [filter, setFilter] = useState(applied)
  const { isLoading: isApplying, load } = useLoading()
  const [opened, setOpened] = useState<FilterRow<Filter>>()
  const [choices, setChoices] = useState<Offered>()

  const offered = useLoading()
  const open = (row: FilterRow<Filter>) => {
    setOpened(row)
    setChoices(undefined)
    sheet.current?.show()
    return offered.load(
      () => reporting("reading what a filter offers", () => row.choices(filter)),
      (found = []) => setChoices(found),
    )
  }

  const apply = (wanted: Filter) =>
    load(async () => {
      await onApply(wanted)
      navigation.goBack()
    })

  const reset = () => {
    setFilter(none)
    void apply(none)
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="workOrders.filters" isTitleCentered>
        {HeaderAction(reset, translate("common.clearFilters"), { color: "#dd4040" }, isApplying)}
      </ScreenHeader>
      <ScrollView style={styles.rows}>
        {rows.map((row) => {
          const shown = "choose" in row ? row.shown(filter) : listOf(filter, row.key).length
          return (
            <Pressable
              key={row.key}
              role="button"
              onPress={() => open(row)}
              style={({ pressed }) => [styles.row, pressed && styles.pressed]}
            >
              <Text tx={row.label} style={styles.label} />
              <Text numberOfLines={1} style={[styles.shown, !!shown && styles.chosen]}>
                {shown || translate("workRequests.choose")}
              </Text>
              <Icon name="chevron-forward" size={20} color={tailwindPalette.gray[400]} />
            </Pressable>
          )
        })}
      </ScrollView>
      <Button
        tx="common.apply"
        isBusy={isApplying}
        disabled={isApplying || !canApply(filter)}
        onPress={() => apply(filter)}
        style={[styles.apply, { marginBottom: bottom + 16 }]}
      />
      <BottomSheet id={id} ref={sheet} gestureEnabled containerStyle={{ height: height * 0.7 }}>
        {opened && <Choices row={opened} choices={choices} filter={filter} onChange={setFilter} />}
      </BottomSheet>
    </View>
  )
}

type ChoicesProps<Filter> = {
  row: FilterRow<Filter>
  /** Undefined while they are being read. */
  choices?: Offered
  filter: Filter
  onChange: (filter: Filter) => void
}

const Choices = <Filter extends object>({ row, choices, filter, onChange }: ChoicesProps<Filter>) => {
  const isOne = "choose" in row
  const chosen = isOne ? [row.chosen(filter)] : listOf(filter, row.key)

  const choose = (value: string) => {
    if (isOne) return chosen.includes(value) || onChange(row.choose(filter, value))
    const list = chosen.includes(value) ? chosen.filter((other) => other !== value) : [...chosen, value]
    // An empty list would still count as a filter.
    onChange(list.length > 0 ? { ...filter, [row.key]: list } : without(filter, row.key))
  }
  const clear = isOne ? row.clear : () => without(filter, row.key)

  return (
    <ChoiceList
      title={translate(row.label)}
      choices={choices}
      chosen={chosen}
      action={
        clear &&
        HeaderAction(() => onChange(clear(filter)), translate(isOne ? "common.clear" : "common.clearAll"))
      }
      head={isOne && row.head?.(filter, onChange)}
      renderChoice={({ label, value, note }, isChosen) =>
        isOne ? (
          <Pressable
            role="radio"
            aria-checked={isChosen}
            onPress={() => choose(value)}
            style={({ pressed }) => [styles.row, pressed && styles.pressed]}
          >
            <Text style={[styles.label, styles.option]}>{label}</Text>
            <RadioMark selected={isChosen} color={color.primary} />
          </Pressable>
        ) : (
          <TickRow
            text={label}
            note={<ChoiceNote note={note} />}
            isTicked={isChosen}
            hasBox
            onPress={() => choose(value)}
          />
        )
      }
    />
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  rows: { flex: 1 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    minHeight: 56,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  pressed: { backgroundColor: color.greyBackground },
  label: { fontSize: 16, lineHeight: 23 },
  shown: {
    flex: 1,
    fontSize: 15,
    lineHeight: 22,
    color: color.grey_600,
    textAlign: "right",
    textTransform: "capitalize",
  },
  chosen: { fontFamily: typography.bold, color: color.text },
  apply: { marginHorizontal: 16, marginTop: 8 },
  option: { flex: 1 },
})
