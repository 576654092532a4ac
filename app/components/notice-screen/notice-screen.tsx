import { DrawerStatusContext } from "@react-navigation/drawer"
import { DrawerActions, useNavigation } from "@react-navigation/native"
import { type ReactNode, useContext } from "react"
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { isRTL, translate } from "../../i18n"
import { color } from "../../theme"
import { HeaderIconBtn } from "../header-controls"
import { Icon } from "../icon"

/** Stands where a screen has nothing of its own to show. The ways out of it are always there. */
export const NoticeScreen = ({ icon, children }: { icon: string; children: ReactNode }) => {
  const navigation = useNavigation()
  const isInDrawer = useContext(DrawerStatusContext) !== undefined
  const { top } = useSafeAreaInsets()
  const openMenu = () => navigation.dispatch(DrawerActions.openDrawer())
  const backIcon = isRTL() ? "chevron-forward" : "chevron-back"
  return (
    <View style={styles.screen}>
      <View style={[styles.bar, { marginTop: top }]}>
        {isInDrawer && HeaderIconBtn(openMenu, "menu", "Ionicons", "LEFT")}
        {navigation.canGoBack() &&
          HeaderIconBtn(navigation.goBack, backIcon, "Ionicons", "LEFT", undefined, translate("common.back"))}
      </View>
      <View style={styles.middle}>
        <Icon name={icon} size={48} color={color.grayChateau} />
        {children}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  bar: { flexDirection: "row", minHeight: 48 },
  middle: { flex: 1, alignItems: "center", justifyContent: "center", gap: 12, padding: 24 },
})
