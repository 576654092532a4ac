import { type Ref, useImperativeHandle, useRef } from "react"
import { StyleSheet, View } from "react-native"
import { color, typography } from "../../theme"
import { BottomSheet, type SheetHandle, SheetScrollView } from "../bottom-sheet"
import { Pressable } from "../pressable"
import { Text } from "../text"

type ActionSheetProps = {
  /** Its `show()` opens the sheet. */
  actionSheetRef: Ref<Pick<SheetHandle, "show">>
  title?: string | null
  options: (string | null)[]
  cancelButtonIndex?: number
  destructiveButtonIndex?: number
  /** Receives the position of the chosen option, once the sheet has closed. */
  onPress: (index: number) => void
}

/** A short list of actions that slides up from the bottom. */
export const ActionSheet = ({
  actionSheetRef,
  title,
  options,
  cancelButtonIndex,
  destructiveButtonIndex,
  onPress,
}: ActionSheetProps) => {
  const sheet = useRef<SheetHandle>(null)
  useImperativeHandle(actionSheetRef, () => ({ show: () => sheet.current?.show() }), [])

  // What the action opens can't show while the sheet is still in front.
  const choose = async (index: number) => {
    await sheet.current?.hide()
    onPress(index)
  }

  return (
    <BottomSheet ref={sheet} gestureEnabled>
      {!!title && (
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
      )}
      <SheetScrollView role="menu">
        {options.map((option, index) => (
          <View key={index} style={index === cancelButtonIndex && styles.cancel}>
            <Pressable
              role="menuitem"
              onPress={() => choose(index)}
              style={({ pressed }) => [styles.option, pressed && styles.pressed]}
            >
              <Text style={[styles.text, index === destructiveButtonIndex && styles.destructive]}>
                {option}
              </Text>
            </Pressable>
          </View>
        ))}
      </SheetScrollView>
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  title: { paddingVertical: 12, paddingHorizontal: 16, color: color.palette.grey_500, textAlign: "center" },
  cancel: { borderTopWidth: 1, borderColor: color.line },
  option: {
    minHeight: 56,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 16,
  },
  pressed: { backgroundColor: color.lightGray },
  text: { fontFamily: typography.thin, fontSize: 16, textAlign: "center" },
  destructive: { color: color.palette.red_500 },
})
