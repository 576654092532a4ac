/*
 * Shows a button with the chosen option and, when the caller says so, a full window with the
 * options. It has no state of its own: `onSelectPress` asks the caller to open the list, and
 * `onItemPress` reports a choice or a close. The caller has to set `modalVisible` to false in
 * `onItemPress`, since nothing here hides the list.
 */
import { FlatList, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Button } from "../../../components/button"
import { FullWindow } from "../../../components/full-window"
import { IconButton } from "../../../components/icon-button"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color } from "../../../theme"
import type { FormOption } from "../../../utils/form-answers"

/**
 * Background and text colour of the open list, kept in pairs so that the text stays readable on
 * its ground.
 */
const looks = {
  default: { ground: color.light, ink: color.text },
  dark: { ground: color.dark, ink: color.light },
}

type PickerFieldProps = {
  preset?: keyof typeof looks
  /** Shown above the button. */
  label?: string
  /** Shown above the open list. */
  headerText?: string
  /**
   * Left out or empty, it disables the button, so an empty list can't be opened from here.
   */
  items?: readonly FormOption[]
  /**
   * Gives the button its text. Without an option, or with an empty title, the button invites to
   * select. The open list doesn't mark it.
   */
  selectedOption?: FormOption | null
  /** Whether the list is open. The caller opens and closes it. */
  modalVisible: boolean
  /**
   * A press changes nothing by itself; the list appears once the caller passes `modalVisible` as
   * true.
   */
  onSelectPress: () => void
  /** Called with null when the list is closed without a choice. */
  onItemPress: (item: FormOption | null) => void
  style?: StyleProp<ViewStyle>
}

/** A button that opens a list for one choice. */
export const PickerField = ({
  preset = "default",
  label,
  headerText,
  items = [],
  selectedOption,
  modalVisible,
  onSelectPress,
  onItemPress,
  style,
}: PickerFieldProps) => {
  const { top, bottom } = useSafeAreaInsets()
  // The type allows only the names in `looks`; the fallback covers a value that reaches this point
  // unchecked.
  const { ground, ink } = looks[preset] ?? looks.default
  // The insets keep the heading below the status bar and let the last option scroll clear of the
  // lower edge: with a bottom inset of 34, the list ends with 50 of padding.
  return (
    <View style={[styles.field, style]}>
      <Text style={styles.label}>{label}</Text>
      <Button
        kind={preset === "dark" ? "filled" : "outlined"}
        color={color.dark}
        text={selectedOption?.title || translate("common.select")}
        disabled={items.length === 0}
        onPress={onSelectPress}
      />
      {modalVisible && (
        <FullWindow>
          <View style={[styles.window, { paddingTop: top + 12, backgroundColor: ground }]}>
            <Text role="heading" style={[styles.header, { color: ink }]}>
              {headerText}
            </Text>
            <IconButton
              icon="close"
              label={translate("common.close")}
              color={ink}
              onPress={() => onItemPress(null)}
              style={styles.close}
            />
            <FlatList
              data={items}
              keyExtractor={({ key }) => key}
              initialNumToRender={10}
              contentContainerStyle={{ paddingBottom: bottom + 16 }}
              renderItem={({ item }) => (
                <Pressable
                  role="button"
                  onPress={() => onItemPress(item)}
                  style={({ pressed }) => [styles.item, pressed && styles.pressed]}
                >
                  <Text style={[styles.itemText, { color: ink }]}>{item.title}</Text>
                </Pressable>
              )}
            />
          </View>
        </FullWindow>
      )}
    </View>
  )
}

/**
 * Rows have a minimum height rather than a fixed one, so a short title is still easy to hit and a
 * long one can wrap.
 */
const styles = StyleSheet.create({
  field: { width: "100%", gap: 8 },
  label: { fontSize: 16, lineHeight: 23 },
  window: { flex: 1 },
  header: { paddingHorizontal: 16, fontSize: 18, fontWeight: "bold", textAlign: "center" },
  close: { alignSelf: "flex-end", marginEnd: 12 },
  item: {
    minHeight: 56,
    justifyContent: "center",
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: color.line,
  },
  pressed: { opacity: 0.6 },
  itemText: { fontSize: 16, lineHeight: 23 },
})
