import { useIsFocused, useNavigationState } from "@react-navigation/native"
import { type ReactElement, useDeferredValue } from "react"
import { StyleSheet, View } from "react-native"
import { HasteShield } from "../components/haste-shield"
import { ScreenGuard } from "../components/screen-guard"
import { color } from "../theme"

type LayoutProps = { route: { key: string; name: string }; children: ReactElement }

/** The layout of the first screens: they render at once, to replace the splash screen. */
export const shownAtOnce = (props: LayoutProps) => <Shown {...props} />

const Shown = ({ route, children }: LayoutProps) => (
  <>
    <ScreenGuard name={route.name}>{children}</ScreenGuard>
    <HasteShield isOpen={useIsFocused()} />
  </>
)

/** The layout of all other screens: they open empty at once, and render without blocking the next touch. */
export const guarded = (props: LayoutProps) => <DrawnInSteps {...props} />

const DrawnInSteps = (props: LayoutProps) =>
  useDeferredValue(true, false) ? shownAtOnce(props) : <View style={styles.empty} />

/**
 * The layout of a drawer's entry that starts afresh each time. A screen that opens over the whole drawer
 * doesn't unmount it.
 */
export const onlyWhileOpen = (props: LayoutProps) => <OnlyWhileOpen {...props} />

const OnlyWhileOpen = (props: LayoutProps) =>
  useNavigationState(({ routes, index }) => routes[index]?.key) === props.route.key ? guarded(props) : null

const styles = StyleSheet.create({
  empty: { flex: 1, backgroundColor: color.background },
})
