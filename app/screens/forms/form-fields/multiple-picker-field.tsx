/*
 * Shows a multiple choice as a name with its chosen options, and opens a full window to change it.
 * The caller owns the choice; the field itself knows only whether the list is open. While open,
 * `OpenList` works on its own copy of the choice and hands it back through `onSubmit` when it
 * closes or is cleared. It is mounted anew at each opening and so starts from the caller's current
 * choice.
 */
import { useState } from "react"
import { FlatList, ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Button } from "../../../components/button"
import { FloatingButton, ROOM_FOR_FLOATING_BUTTON } from "../../../components/floating-button"
import { FullWindow } from "../../../components/full-window"
import { IconButton } from "../../../components/icon-button"
import { useFromTop } from "../../../components/long-list"
import { Text } from "../../../components/text"
import { useSearchIn } from "../../../components/text-input-search"
import { TickRow } from "../../../components/tick-row"
import { isRTL, translate } from "../../../i18n"
import { color } from "../../../theme"
import type { FormOption } from "../../../utils/form-answers"
import { TextField } from "./text-field"

/** An entry of the type "divider" is only a heading. */
type Entry = FormOption & { readonly type?: string }

/**
 * The caller has to store what `onSubmit` delivers and pass it back as `selectedData`, otherwise
 * neither the chips nor the next opening show it.
 */
type MultiplePickerFieldProps = {
  /** "bar" is the compact one. */
  preset?: "default" | "bar"
  style?: StyleProp<ViewStyle>
  /** The style of the open list. */
  wrapperStyle?: StyleProp<ViewStyle>
  /**
   * Also part of the accessible name of the edit button. Without it, a general text takes its
   * place.
   */
  label?: string
  disabled?: boolean
  /**
   * Options and headings in the order in which they are listed.
   */
  data: readonly Entry[]
  /**
   * Null and undefined both mean that nothing is chosen.
   */
  selectedData?: readonly FormOption[] | null
  /** Called when the list closes, with the options in the order in which they were chosen. */
  onSubmit: (chosen: FormOption[]) => void
}

/** A list with several choices. The chosen options are shown below its name. */
export const MultiplePickerField = ({
  preset = "default",
  style,
  wrapperStyle,
  label,
  disabled,
  data,
  selectedData,
  onSubmit,
}: MultiplePickerFieldProps) => {
  const [isOpen, setIsOpen] = useState(false)
  const chosen = selectedData ?? []
  const isBar = preset === "bar"
  // `||` rather than `??`, so that an empty label is replaced, too.
  const title = label || translate("multiplePickerField.openList")

  // The chips come from the choice and not from `data`, so a chosen option stays visible even if
  // the list no longer offers it. `disabled` blocks the pencil, the only way to open the list.
  return (
    <View style={[styles.field, style]}>
      <View style={styles.caption}>
        <Text style={[styles.label, isBar && styles.barLabel]}>{title}</Text>
        <IconButton
          icon="pencil"
          size={isBar ? 18 : 24}
          label={`${translate("common.edit")} ${title}`}
          disabled={disabled}
          onPress={() => setIsOpen(true)}
        />
      </View>
      {chosen.length > 0 && (
        <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.chips}>
          {chosen.map(({ key, title: text }) => (
            <Text key={key} style={styles.chip}>
              {text}
            </Text>
          ))}
        </ScrollView>
      )}
      {isOpen && (
        <OpenList
          data={data}
          selectedData={chosen}
          style={wrapperStyle}
          onSubmit={onSubmit}
          onClose={() => setIsOpen(false)}
        />
      )}
    </View>
  )
}

type OpenListProps = {
  data: readonly Entry[]
  selectedData: readonly FormOption[]
  style: StyleProp<ViewStyle>
  onSubmit: (chosen: FormOption[]) => void
  onClose: () => void
}

/** However the list is closed, the ticks are kept. */
const OpenList = ({ data, selectedData, style, onSubmit, onClose }: OpenListProps) => {
  const { top, bottom } = useSafeAreaInsets()
  // Read only when the list mounts: a later change of `selectedData` doesn't touch the ticks.
  // Chosen options that are missing in `data` remain in here and are submitted again, unless the
  // list is cleared.
  const [chosen, setChosen] = useState(selectedData)
  // Narrows only the rows on display. The ticks live in `chosen`, so hidden options keep theirs.
  const { text, setText, found } = useSearchIn(data, ({ title }) => title)
  const list = useFromTop<FlatList>(text)

  const toggle = (option: FormOption) => {
    // Compared by value: when a form is opened again, its options have new keys.
    const others = chosen.filter(({ value }) => value !== option.value)
    // If filtering made the list shorter, the option was ticked and is now out; otherwise it goes
    // to the end. From Blue, a tap on Red gives Blue, Red, and a tap on Blue then leaves Red.
    // Options with equal values are ticked and unticked together.
    setChosen(others.length < chosen.length ? others : [...chosen, option])
  }
  const close = () => {
    // Hands over a copy, as the caller may change its array but the state must stay as it is.
    // Submitting comes before `onClose`, which unmounts this list.
    onSubmit([...chosen])
    onClose()
  }
  // Submits at once but leaves the list open. Closing submits again, with whatever has been ticked
  // since.
  const clear = () => {
    setChosen([])
    onSubmit([])
  }

  // Back, cancel and done all run `close`, as does `onBack` of the window. `extraData` tells the
  // list that its rows depend on the ticks, since `found` stays the same when one changes. The
  // padding at the end lets the last row scroll clear of the floating button.
  return (
    <FullWindow onBack={close}>
      <View style={[styles.window, { paddingTop: top }, style]}>
        <View style={styles.row}>
          <IconButton
            type="Feather"
            icon={isRTL() ? "chevron-right" : "chevron-left"}
            size={30}
            label={translate("common.back")}
            onPress={close}
          />
          <Button kind="plain" tx="common.cancel" onPress={close} />
        </View>
        <View style={styles.row}>
          <TextField
            preset="search"
            label={translate("multiplePickerField.search")}
            value={text}
            onChangeText={setText}
            style={styles.search}
          />
          <Button kind="plain" tx="common.clearAll" color={color.danger} onPress={clear} />
        </View>
        <FlatList
          ref={list}
          data={found}
          extraData={chosen}
          keyExtractor={({ key }) => key}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={{ paddingBottom: ROOM_FOR_FLOATING_BUTTON + bottom }}
          renderItem={({ item }) =>
            item.type === "divider" ? (
              <Text role="heading" style={styles.divider}>
                {item.title.toUpperCase()}
              </Text>
            ) : (
              <TickRow
                text={item.title}
                hasBox
                isTicked={chosen.some(({ value }) => value === item.value)}
                onPress={() => toggle(item)}
              />
            )
          }
        />
        <FloatingButton
          iconName="checkmark"
          iconType="Ionicons"
          label={translate("common.done")}
          color={color.primary}
          onPress={close}
        />
      </View>
    </FullWindow>
  )
}

/**
 * The label may shrink, so a long name wraps instead of pushing the pencil out of the row.
 */
const styles = StyleSheet.create({
  field: { width: "100%" },
  caption: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: 8 },
  label: { flexShrink: 1, fontSize: 16, lineHeight: 23 },
  barLabel: { maxWidth: "80%", fontSize: 17 },
  chips: { gap: 8, paddingVertical: 4 },
  chip: {
    paddingHorizontal: 10,
    paddingVertical: 5,
    borderWidth: 1,
    borderColor: color.line,
    borderRadius: 6,
    fontSize: 14,
  },
  window: { flex: 1, backgroundColor: color.light },
  row: { flexDirection: "row", alignItems: "center", paddingHorizontal: 8 },
  search: { flex: 1, marginStart: 8 },
  divider: { paddingHorizontal: 16, paddingTop: 20, paddingBottom: 6, fontWeight: "bold" },
})
