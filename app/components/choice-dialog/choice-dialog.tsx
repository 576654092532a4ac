import type { ReactNode } from "react"
import { FlatList, StyleSheet, useWindowDimensions, View } from "react-native"
import { translate } from "../../i18n"
import { color, typography } from "../../theme"
import { Button } from "../button"
import { Dialog } from "../dialog"
import { Icon } from "../icon"
import { Pressable } from "../pressable"
import { Text } from "../text"

type ChoiceDialogProps = {
  isVisible: boolean
  title?: string | null
  /** The dialog's width, as a part of the window's. */
  width: `${number}%`
  options: readonly { label: string; value: string }[]
  chosen: readonly string[]
  /** Whether several options can be chosen. */
  isMultiple?: boolean
  onPress: (value: string) => void
  onSubmit: () => void
  /** Closes the dialog without a choice. */
  cancelButton?: ReactNode
}

/** A short list to choose from. The caller keeps the choice, and only the buttons close the dialog. */
export const ChoiceDialog = ({
  isVisible,
  title,
  width,
  options,
  chosen,
  isMultiple,
  onPress,
  onSubmit,
  cancelButton,
}: ChoiceDialogProps) => {
  const { height } = useWindowDimensions()
  return (
    <Dialog isVisible={isVisible}>
      <View
        role={isMultiple ? "group" : "radiogroup"}
        // At least half the window, and higher if the options need it.
        style={[styles.panel, { width, minHeight: height / 2, maxHeight: height * 0.85 }]}
      >
        {!!title && (
          <>
            <Text role="heading" style={styles.title} numberOfLines={2}>
              {title}
            </Text>
            <View style={styles.line} />
          </>
        )}
        <FlatList
          data={options}
          extraData={chosen}
          style={styles.list}
          ListEmptyComponent={<Text tx="common.noData" style={styles.empty} />}
          keyExtractor={({ value }) => value}
          renderItem={({ item: { label, value } }) => {
            const isChosen = chosen.includes(value)
            return (
              <Pressable
                role={isMultiple ? "checkbox" : "radio"}
                aria-checked={isChosen}
                onPress={() => onPress(value)}
                style={styles.row}
              >
                <Text style={styles.label}>{label}</Text>
                <Icon
                  type="MaterialIcons"
                  name={isChosen ? "radio-button-checked" : "radio-button-unchecked"}
                  color={isChosen ? "green" : "black"}
                />
              </Pressable>
            )
          }}
        />
        <View style={styles.line} />
        <View style={styles.bar}>
          {cancelButton}
          <Button
            kind="plain"
            text={translate("common.submit").toUpperCase()}
            color={color.success}
            disabled={chosen.length === 0}
            onPress={onSubmit}
          />
        </View>
      </View>
    </Dialog>
  )
}

const styles = StyleSheet.create({
  panel: { borderRadius: 8, backgroundColor: color.light },
  title: { paddingVertical: 12, paddingHorizontal: 16, fontFamily: typography.bold, fontSize: 16 },
  line: { height: 1, marginVertical: 4, backgroundColor: color.silver },
  list: { flexGrow: 1, flexShrink: 1 },
  row: { flexDirection: "row", alignItems: "center", gap: 16, minHeight: 48, paddingHorizontal: 16 },
  label: { flex: 1 },
  empty: { padding: 16, textAlign: "center" },
  bar: { flexDirection: "row", justifyContent: "flex-end", height: 50 },
})
