import type { ReactNode } from "react"
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import type { TxKey } from "../../i18n"
import { color } from "../../theme"
import { BackButton, headerTitleStyle, MenuButton } from "../header-controls"
import { Text } from "../text"

type ScreenHeaderProps = {
  titleTx?: TxKey
  title?: string
  /** The font size, for a long title. */
  titleSize?: number
  /** In small letters below the title. */
  note?: string | null
  isTitleCentered?: boolean
  /** Shows the menu button in place of the back button, for a screen of the drawer. */
  hasMenu?: boolean
  /** Replaces the back button. */
  wayOut?: ReactNode
  /** What the back button does on a screen that the navigator didn't open. */
  onBack?: () => void
  /** Whether the header lies over a coloured area or a picture: its button then gets a background. */
  isOverColor?: boolean
  /** The colour of the back or menu button. */
  tint?: string
  /** The colour of the button and the title, on a coloured header. */
  ink?: string
  /** Buttons for actions on the whole screen. */
  children?: ReactNode
}

/** The header of a screen that draws its own: the back or menu button, the title and the actions. */
export const ScreenHeader = ({
  titleTx,
  title,
  titleSize = headerTitleStyle.fontSize,
  note,
  isTitleCentered,
  hasMenu,
  wayOut,
  onBack,
  isOverColor,
  ink,
  tint = ink,
  children,
}: ScreenHeaderProps) => {
  const { top } = useSafeAreaInsets()
  const way = [isOverColor && styles.overColor, tint !== undefined && { color: tint }]
  return (
    <View style={[styles.bar, { marginTop: top }]}>
      {wayOut ?? (hasMenu ? <MenuButton style={way} /> : <BackButton style={way} onPress={onBack} />)}
      {(titleTx || title) && (
        <View
          style={[styles.texts, !children && styles.last, isTitleCentered && !children && styles.centered]}
        >
          <Text
            role="heading"
            tx={titleTx}
            text={title}
            // On a narrow phone a title takes a second line rather than lose its last word.
            numberOfLines={note ? 1 : 2}
            style={[
              headerTitleStyle,
              styles.title,
              { fontSize: titleSize },
              isTitleCentered && styles.centeredText,
              ink !== undefined && { color: ink },
            ]}
          />
          {!!note && (
            <Text numberOfLines={1} style={styles.note}>
              {note}
            </Text>
          )}
        </View>
      )}
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: "row", alignItems: "center", minHeight: 56 },
  overColor: { padding: 7, borderRadius: 22, color: color.light, backgroundColor: "rgba(0, 0, 0, 0.3)" },
  texts: { flex: 1, paddingVertical: 4 },
  last: { marginEnd: 16 },
  title: { lineHeight: 28 },
  // As wide as the button on the other side, so that the title is in the middle.
  centered: { marginEnd: 56 },
  centeredText: { textAlign: "center" },
  note: { fontSize: 13, lineHeight: 19, color: color.grey_600 },
})
