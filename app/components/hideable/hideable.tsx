import { View, type ViewProps } from "react-native"
import { useOutOfReach } from "../../platform/reach"

type HideableProps = ViewProps & { isHidden: boolean }

/** Stays in place and keeps its state while it is hidden, but nobody touches it or gets into it by keys. */
export const Hideable = ({ isHidden, ...view }: HideableProps) => (
  <View
    ref={useOutOfReach(isHidden)}
    aria-hidden={isHidden}
    pointerEvents={isHidden ? "none" : "auto"}
    {...view}
  />
)
