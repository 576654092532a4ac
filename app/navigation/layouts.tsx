import { useIsFocused, useNavigationState } from "@react-navigation/native"
import { type ReactElement, useDeferredValue } from "react"
import { StyleSheet, View } from "react-native"
import { HasteShield } from "../components/haste-shield"
import { ScreenGuard } from "../components/screen-guard"
import { color } from "../theme"

type LayoutProps = { route: { key: string; name: string }; children: ReactElement }

/** Around the first screens, which take the place of the splash screen. */
export const shownAtOnce = (props: LayoutProps) => <Shown {...props} />

const Shown = ({ route, children }: LayoutProps) => (
  <>
    <ScreenGuard name={route.name}>{children}</ScreenGuard>
    <HasteShield isOpen={useIsFocused()} />
  </>
)

/** Around every other screen: it opens at once, and is then drawn without holding up the next touch. */
export const guarded = (props: LayoutProps) => <DrawnInSteps {...props} />

const DrawnInSteps = (props: LayoutProps) =>
  useDeferredValue(true, false) ? shownAtOnce(props) : <View style={styles.empty} />

/** For an entry that starts afresh each time. A screen that opens over the whole drawer leaves it as it is. */
export const onlyWhileOpen = (props: LayoutProps) => <OnlyWhileOpen {...props} />

const OnlyWhileOpen = (props: LayoutProps) =>
  useNavigationState(({ routes, index }) => routes[index]?.key) === props.route.key ? guarded(props) : null

const styles = StyleSheet.create({
  empty: { flex: 1, backgroundColor: color.background },
})
