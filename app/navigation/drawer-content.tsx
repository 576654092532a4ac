import {
  type DrawerContentComponentProps,
  DrawerContentScrollView,
  DrawerItemList,
  useDrawerStatus,
} from "@react-navigation/drawer"
import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Hideable } from "../components/hideable"
import { Icon } from "../components/icon"
import { Photo } from "../components/photo"
import { Pressable } from "../components/pressable"
import { Text } from "../components/text"
import { constants } from "../constants"
import { type TxKey, translate } from "../i18n"
import { useStores } from "../models"
import { signOutWithWarning } from "../models/sign-out"
import { device } from "../platform/device"
import { color, typography } from "../theme"

/** The representative, the entries, and a fixed footer with settings, sign-out and version. */
export const CustomDrawerContent = observer(function CustomDrawerContent(props: DrawerContentComponentProps) {
  const stores = useStores()
  const { name, profile_pic } = stores.representativeStore.repData
  const { bottom } = useSafeAreaInsets()
  const open = (routeName: string) => {
    props.navigation.navigate(routeName)
    // If that screen is open already, `navigate` does nothing, and the drawer would stay open.
    props.navigation.closeDrawer()
  }
  return (
    <Hideable isHidden={useDrawerStatus() === "closed"} style={styles.drawer}>
      <DrawerContentScrollView {...props}>
        <Pressable
          role="link"
          aria-label={name || translate("profile.title")}
          onPress={() => open("profileScreen")}
          style={styles.head}
        >
          <View style={styles.avatar}>
            <Text style={styles.letter}>{name?.charAt(0).toUpperCase()}</Text>
            {/* Covers the letter once it has loaded. */}
            {!!profile_pic && <Photo address={profile_pic} style={StyleSheet.absoluteFill} />}
          </View>
          <View style={styles.who}>
            <Text style={styles.name} numberOfLines={2}>
              {name}
            </Text>
            <Text style={styles.company} numberOfLines={1}>
              {stores.authStore.realmUser?.namespace}
            </Text>
          </View>
        </Pressable>
        <DrawerItemList {...props} />
      </DrawerContentScrollView>
      <View style={[styles.foot, { paddingBottom: bottom + 8 }]}>
        <FootButton icon="settings-sharp" tx="appDrawer.settings" onPress={() => open("settingsScreen")} />
        <FootButton
          icon="exit-outline"
          tx="darwerContent.logout"
          onPress={() => signOutWithWarning(stores)}
        />
        <Text style={styles.version}>{`${device.readableVersion}.${constants.expoVersion}`}</Text>
      </View>
    </Hideable>
  )
})

const FootButton = ({ icon, tx, onPress }: { icon: string; tx: TxKey; onPress: () => unknown }) => (
  <Pressable role="button" onPress={() => onPress()} style={styles.button}>
    <Icon name={icon} size={24} color={color.palette.MainGray} />
    <Text tx={tx} style={styles.buttonText} />
  </Pressable>
)

const styles = StyleSheet.create({
  drawer: { flex: 1 },
  head: { flexDirection: "row", alignItems: "center", gap: 12, marginBottom: 12, padding: 8 },
  avatar: {
    alignItems: "center",
    justifyContent: "center",
    width: 60,
    height: 60,
    borderRadius: 30,
    overflow: "hidden",
    backgroundColor: color.darkPurple,
  },
  letter: { fontFamily: typography.bold, fontSize: 26, color: color.primaryWhite },
  who: { flex: 1 },
  name: { fontFamily: typography.bold, fontSize: 16 },
  company: { fontFamily: typography.light, color: color.palette.DarkMainGrey },
  foot: {
    // In line with the entries above.
    paddingHorizontal: 28,
    paddingTop: 8,
    borderTopWidth: 1,
    borderTopColor: color.palette.MainLightGray,
  },
  button: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 48 },
  buttonText: { fontFamily: typography.primary, fontSize: 14, color: color.palette.MainGray },
  version: { fontSize: 12, color: color.palette.DarkMainGrey, textAlign: "center" },
})
