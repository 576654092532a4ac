/*
 * Shows a short list of options in a dialog and lets the user tick one or more before submitting.
 * Until the first tick the host's `selected` is shown; from then on a local list takes over, and
 * the host learns of it only through `handleSubmit`. Cancelling merely calls `onClose`, and it is
 * the host who decides over `isVisible`.
 */
import { memo, useState } from "react"
import { FlatList, Pressable, StyleSheet, useWindowDimensions, View } from "react-native"
import { Button } from "../../../components/button"
import { Dialog } from "../../../components/dialog"
import { Icon } from "../../../components/icon"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color } from "../../../theme"

type MultiSelectPopupProps = {
  isVisible: boolean
  title?: string
  options: readonly { label: string; value: string }[]
  /** What the host holds as chosen. */
  selected: readonly string[]
  onClose: () => void
  /**
   * Gets newly ticked values after the earlier ones, not in the order of the options. The button
   * is disabled while nothing is ticked, so the list isn't empty.
   */
  handleSubmit: (values: readonly string[]) => void
}

/** Asks for one or more out of a short list. */
export const MultiSelectPopup = memo(function MultiSelectPopup(props: MultiSelectPopupProps) {
  const { isVisible, title, options, selected, onClose, handleSubmit } = props
  // The hook renders again when the window changes, so the panel keeps 88 % of the width and half
  // of the height after a rotation.
  const { width, height } = useWindowDimensions()
  /** From the first tick on it lives apart from the host's choice, also while the popup is closed. */
  const [ticked, setTicked] = useState<readonly string[]>()
  // Undefined means that nothing was pressed yet. Removing the last tick leaves an empty list,
  // which isn't undefined, so the host's `selected` doesn't come back.
  const choice = ticked ?? selected
  // Builds a new array on each press. The host's list thus stays as it was, and the FlatList sees
  // another `extraData` and redraws its rows. From ["a", "b"], pressing "a" gives ["b"], and
  // pressing it again gives ["b", "a"].
  const toggle = (value: string) =>
    setTicked(choice.includes(value) ? choice.filter((other) => other !== value) : [...choice, value])

  return (
    <Dialog isVisible={isVisible}>
      <View role="group" style={[styles.panel, { width: width * 0.88, height: height * 0.5 }]}>
        {!!title && (
          <>
            <Text role="heading" style={styles.title}>
              {title}
            </Text>
            <View style={styles.line} />
          </>
        )}
        <FlatList
          data={options}
          extraData={choice}
          keyExtractor={({ value }) => value}
          renderItem={({ item: { label, value } }) => {
            const isTicked = choice.includes(value)
            return (
              <Pressable
                role="checkbox"
                aria-checked={isTicked}
                onPress={() => toggle(value)}
                style={styles.row}
              >
                <Text style={styles.label}>{label}</Text>
                <Icon
                  type="MaterialIcons"
                  name={isTicked ? "radio-button-checked" : "radio-button-unchecked"}
                  color={isTicked ? "green" : "black"}
                />
              </Pressable>
            )
          }}
        />
        <View style={styles.line} />
        <View style={styles.bar}>
          <Button kind="plain" tx="common.cancel" onPress={onClose} />
          <Button
            kind="plain"
            text={translate("common.submit").toUpperCase()}
            color={color.success}
            disabled={choice.length === 0}
            onPress={() => handleSubmit(choice)}
          />
        </View>
      </View>
    </Dialog>
  )
})

const styles = StyleSheet.create({
  panel: { borderRadius: 12, backgroundColor: color.light },
  title: { padding: 16, fontSize: 17, lineHeight: 24, fontWeight: "bold" },
  line: { height: 1, backgroundColor: color.line },
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 52, paddingHorizontal: 16 },
  label: { flex: 1, fontSize: 16, lineHeight: 23 },
  bar: { flexDirection: "row", justifyContent: "flex-end" },
})
