import { type ReactNode, useLayoutEffect } from "react"
import { StyleSheet, View } from "react-native"
import { headerTitleStyle } from "../../components/header-controls"
import { Icon } from "../../components/icon"
import { useNavigation } from "../../components/navigating"
import { Pressable } from "../../components/pressable"
import { Text } from "../../components/text"
import { type TxKey, translate } from "../../i18n"
import { color } from "../../theme"

/**
 * The header of a tab of maintenance: the way home, and what can be done with the list. The actions are drawn again when
 * what they go `by` changes: the navigator draws all its tabs for it.
 */
export const useTabHeader = (
  actions?: ReactNode,
  by: readonly unknown[] = [],
  /** In the middle, a title has room beside two actions at most. */
  titleAlign: "center" | "left" = "center",
) => {
  const navigation = useNavigation()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the actions are new each time, and go by what the caller says
  useLayoutEffect(() => {
    const goHome = () => {
      const around = navigation.getParent()
      // Home is below all tabs. For an admin it is the first of them.
      if (around?.canGoBack()) around.goBack()
      else navigation.goBack()
    }
    navigation.setOptions({
      headerTitleAlign: titleAlign,
      headerTitleStyle: {
        ...headerTitleStyle,
        fontSize: titleAlign === "left" ? 18 : headerTitleStyle.fontSize,
      },
      headerLeft: () => (
        <Pressable role="button" onPress={goHome} style={styles.home}>
          <Icon name="chevron-back" />
          <Text tx="appDrawer.home" />
        </Pressable>
      ),
      headerRight: () => <View style={styles.actions}>{actions}</View>,
    })
  }, [navigation, titleAlign, ...by])
}

type TabActionProps = {
  icon: string
  tx: TxKey
  onPress: () => unknown
  /** For an action that switches something: whether that is on. */
  isOn?: boolean
  /** Whether something is chosen behind the action, which a dot tells. */
  hasDot?: boolean
}

/** An action in that header. */
export const TabAction = ({ icon, tx, onPress, isOn, hasDot }: TabActionProps) => (
  <Pressable role="button" aria-label={translate(tx)} onPress={() => onPress()} style={styles.action}>
    <Icon type="Feather" name={icon} size={22} color={isOn ? color.darkPurple : color.dark} />
    {hasDot && <View style={styles.dot} />}
  </Pressable>
)

const styles = StyleSheet.create({
  home: { flexDirection: "row", alignItems: "center", minHeight: 48, paddingHorizontal: 8 },
  actions: { flexDirection: "row", alignItems: "center", marginEnd: 4 },
  action: { width: 44, height: 48, alignItems: "center", justifyContent: "center" },
  dot: {
    position: "absolute",
    top: 10,
    end: 6,
    width: 9,
    height: 9,
    borderRadius: 5,
    backgroundColor: color.danger,
  },
})
