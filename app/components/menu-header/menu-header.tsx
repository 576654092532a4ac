import { DrawerActions, useNavigation } from "@react-navigation/native"
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import type { TxKey } from "../../i18n"
import { color } from "../../theme"
import { HeaderIconBtn } from "../header-controls"
import { Text } from "../text"

type MenuHeaderProps = {
  titleTx?: TxKey
  title?: string
  isTitleCentered?: boolean
  /** The header has no colour of its own; what is behind it may be light or dark. */
  isOverColor?: boolean
}

/** The header of a screen of the drawer: the way to the menu, and where one is. */
export const MenuHeader = ({ titleTx, title, isTitleCentered, isOverColor }: MenuHeaderProps) => {
  const navigation = useNavigation()
  const { top } = useSafeAreaInsets()
  const openMenu = () => navigation.dispatch(DrawerActions.openDrawer())
  return (
    <View style={[styles.bar, { marginTop: top }]}>
      {HeaderIconBtn(openMenu, "menu", "Ionicons", "LEFT", isOverColor && styles.overColor)}
      {(titleTx || title) && (
        <Text
          role="heading"
          tx={titleTx}
          text={title}
          style={[styles.title, isTitleCentered && styles.centered]}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: "row", alignItems: "center", gap: 8, minHeight: 56 },
  overColor: { padding: 7, borderRadius: 22, color: color.light, backgroundColor: "rgba(0, 0, 0, 0.3)" },
  title: { fontSize: 20, fontWeight: "bold" },
  // As wide a margin as the button takes on the other side.
  centered: { flex: 1, marginEnd: 64, textAlign: "center" },
})
