import { useNavigationState } from "@react-navigation/native"
import type { ReactElement } from "react"
import { ScreenGuard } from "../components/screen-guard"

type LayoutProps = { route: { key: string; name: string }; children: ReactElement }

/** Around every screen, except for those that have a layout of their own. */
export const guarded = ({ route, children }: LayoutProps) => (
  <ScreenGuard name={route.name}>{children}</ScreenGuard>
)

/** For an entry that starts afresh each time. A screen that opens over the whole drawer leaves it as it is. */
export const onlyWhileOpen = (props: LayoutProps) => <OnlyWhileOpen {...props} />

const OnlyWhileOpen = (props: LayoutProps) =>
  useNavigationState(({ routes, index }) => routes[index]?.key) === props.route.key ? guarded(props) : null
