/*
 * Puts an icon and a message where a screen's content would be. `NoticeScreen` wraps `Notice` with
 * a bar of controls and works out for itself which of them apply, so a caller passes only the icon
 * and the text. `Notice` alone fits inside a screen that already has its own bar.
 */
import { DrawerStatusContext } from "@react-navigation/drawer"
import { type ReactNode, useContext } from "react"
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { color } from "../../theme"
import { BackButton, MenuButton } from "../header-controls"
import { Icon } from "../icon"
import { useNavigation } from "../navigating"

type NoticeProps = { icon: string; children: ReactNode }

/** A message in the middle of an empty window. */
export const Notice = ({ icon, children }: NoticeProps) => (
  <View style={styles.middle}>
    <Icon name={icon} size={48} color={color.grayChateau} />
    {children}
  </View>
)

/** Replaces a screen that has nothing to show. The buttons for the menu and for going back stay. */
export const NoticeScreen = ({ icon, children }: NoticeProps) => {
  const navigation = useNavigation()
  // Reads the context directly, because the library's `useDrawerStatus` throws outside a drawer,
  // and this screen may be shown in either place.
  const isInDrawer = useContext(DrawerStatusContext) !== undefined
  const { top } = useSafeAreaInsets()
  return (
    <View style={styles.screen}>
      <View style={[styles.bar, { marginTop: top }]}>
        {isInDrawer && <MenuButton />}
        {navigation.canGoBack() && <BackButton />}
      </View>
      <Notice icon={icon}>{children}</Notice>
    </View>
  )
}

/**
 * The minimum height keeps the bar's room when neither button is shown, so the message stays at
 * the same height.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  bar: { flexDirection: "row", alignItems: "center", minHeight: 56 },
  middle: { flex: 1, alignItems: "center", justifyContent: "center", gap: 12, padding: 24 },
})
