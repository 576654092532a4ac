import { type ReactNode, useLayoutEffect } from "react"
import { StyleSheet, View } from "react-native"
import { Icon } from "../../components/icon"
import { useNavigation } from "../../components/navigating"
import { Pressable } from "../../components/pressable"
import { type TxKey, translate } from "../../i18n"
import { color } from "../../theme"

/**
 * Puts the actions of a tab's list into the header. They are updated only when a value in `by` changes, since
 * the navigator then redraws all its tabs.
 */
export const useTabActions = (actions: ReactNode, by: readonly unknown[] = []) => {
  const navigation = useNavigation()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the actions are new each time, and go by what the caller says
  useLayoutEffect(
    () => navigation.setOptions({ headerRight: () => <View style={styles.actions}>{actions}</View> }),
    [navigation, ...by],
  )
}

type TabActionProps = {
  icon: string
  tx: TxKey
  onPress: () => unknown
  /** For an action that is a switch: whether it is on. */
  isOn?: boolean
  /** Whether a dot shows that something is chosen behind the action. */
  hasDot?: boolean
}

/** An action in the header of a tab. */
export const TabAction = ({ icon, tx, onPress, isOn, hasDot }: TabActionProps) => (
  <Pressable role="button" aria-label={translate(tx)} onPress={() => onPress()} style={styles.action}>
    <Icon type="Feather" name={icon} size={22} color={isOn ? color.darkPurple : color.dark} />
    {hasDot && <View style={styles.dot} />}
  </Pressable>
)

const styles = StyleSheet.create({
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
