import { View, type ViewProps } from "react-native"
import { useOutOfReach } from "../../platform/reach"

type HideableProps = ViewProps & { isHidden: boolean }

/** Stays mounted and keeps its state while it is hidden, but takes no touch and no keyboard focus. */
export const Hideable = ({ isHidden, ...view }: HideableProps) => (
  <View
    ref={useOutOfReach(isHidden)}
    aria-hidden={isHidden}
    pointerEvents={isHidden ? "none" : "auto"}
    {...view}
  />
)
