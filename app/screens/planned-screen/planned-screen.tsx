import { DrawerStatusContext } from "@react-navigation/drawer"
import { DrawerActions, useNavigation, useRoute } from "@react-navigation/native"
import { useContext } from "react"
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { HeaderIconBtn } from "../../components/header-controls"
import { Icon } from "../../components/icon"
import { Text } from "../../components/text"
import { isRTL } from "../../i18n"
import { color } from "../../theme"

/** Stands for every screen that is still to come, and names it. */
export const PlannedScreen = () => {
  const { name } = useRoute()
  const navigation = useNavigation()
  const isInDrawer = useContext(DrawerStatusContext) !== undefined
  const { top } = useSafeAreaInsets()
  return (
    <View style={styles.screen}>
      <View style={[styles.bar, { marginTop: top }]}>
        {isInDrawer &&
          HeaderIconBtn(() => navigation.dispatch(DrawerActions.openDrawer()), "menu", "Ionicons", "LEFT")}
        {navigation.canGoBack() &&
          HeaderIconBtn(
            () => navigation.goBack(),
            isRTL() ? "chevron-forward" : "chevron-back",
            "Ionicons",
            "LEFT",
            undefined,
            "back",
          )}
      </View>
      <View style={styles.middle}>
        <Icon name="construct-outline" size={48} color={color.grayChateau} />
        <Text role="heading" preset="header" text={name} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  bar: { flexDirection: "row", minHeight: 48 },
  middle: { flex: 1, alignItems: "center", justifyContent: "center", gap: 12 },
})
