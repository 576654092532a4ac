import { useState } from "react"
import { FlatList, Pressable, StyleSheet, useWindowDimensions, View } from "react-native"
import { translate } from "../../i18n"
import { color, typography } from "../../theme"
import { Button } from "../button"
import { Dialog } from "../dialog"
import { Icon } from "../icon"
import { Text } from "../text"

type SingleListSelectProps<Row extends object> = {
  isVisible: boolean
  title?: string | null
  /** The rows, as they are when the dialog opens. */
  data: readonly Row[]
  /** The field that identifies a row. */
  id: keyof Row & string
  /** The field that labels a row. */
  name: keyof Row & string
  handleSubmit: (row: Row, position: number) => void
  /** Called first by either button: it hides the dialog. */
  closeModal: () => void
  onCancel?: () => void
  hideCancel?: boolean
  cancelTitle?: string | null
}

/** Asks for exactly one choice out of a list. */
export const SingleListSelect = <Row extends object>({
  isVisible,
  title,
  data,
  id,
  name,
  handleSubmit,
  closeModal,
  onCancel,
  hideCancel,
  cancelTitle,
}: SingleListSelectProps<Row>) => {
  const { width, height } = useWindowDimensions()
  // The choice outlives the dialog: it is still marked when the dialog shows again.
  const [chosenId, setChosenId] = useState<unknown>()
  const position = chosenId === undefined ? -1 : data.findIndex((row) => row[id] === chosenId)
  const chosen = data[position]

  const cancel = () => {
    closeModal()
    onCancel?.()
  }
  const submit = () => {
    if (!chosen) return
    closeModal()
    handleSubmit(chosen, position)
  }
  // Without rows nothing can be chosen, and the dialog would never let go.
  const canCancel = !hideCancel || !data.length

  return (
    <Dialog isVisible={isVisible}>
      <View role="radiogroup" style={[styles.panel, { width: width * 0.9, height: height * 0.5 }]}>
        <View style={styles.header}>
          <Text role="heading" style={styles.title} numberOfLines={1}>
            {title}
          </Text>
        </View>
        <View style={styles.line} />
        <FlatList
          data={data}
          extraData={chosenId}
          ListEmptyComponent={<Text tx="common.noData" style={styles.empty} />}
          keyExtractor={(row) => String(row[id])}
          renderItem={({ item }) => {
            const isChosen = item[id] === chosenId
            return (
              <Pressable
                role="radio"
                aria-checked={isChosen}
                onPress={() => setChosenId(item[id])}
                style={styles.row}
              >
                <Text style={styles.label}>{String(item[name] ?? "")}</Text>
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
          {canCancel && (
            <Button
              kind="plain"
              text={hideCancel ? translate("common.close") : (cancelTitle ?? translate("common.transcend"))}
              color={color.danger}
              onPress={cancel}
            />
          )}
          <Button
            kind="plain"
            text={translate("common.submit").toUpperCase()}
            color={color.success}
            disabled={!chosen}
            onPress={submit}
          />
        </View>
      </View>
    </Dialog>
  )
}

const styles = StyleSheet.create({
  panel: { borderRadius: 8, backgroundColor: color.light },
  header: { height: 50, justifyContent: "center", paddingHorizontal: 16 },
  title: { fontFamily: typography.bold, fontSize: 16, color: color.dark },
  line: { height: 1, marginVertical: 4, backgroundColor: color.silver },
  row: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 16,
    minHeight: 48,
    paddingHorizontal: 16,
  },
  empty: { padding: 16, textAlign: "center" },
  label: { flexShrink: 1 },
  bar: { flexDirection: "row", justifyContent: "flex-end", height: 50 },
})
