import { memo, type ReactNode } from "react"
import { type StyleProp, StyleSheet, type TextStyle, View } from "react-native"
import type { TxKey } from "../../i18n"
import { useCover } from "../../platform/reach"
import { color, typography } from "../../theme"
import { Icon, type IconType } from "../icon"
import { Motion, type MotionName } from "../motion"
import { Text } from "../text"

type LoadingProps = {
  modalVisible?: boolean
  translateKey?: TxKey
  iconType?: IconType
  iconName?: string
  animation?: MotionName
  iconStyle?: StyleProp<TextStyle>
}

/** Covers the screen and blocks touches while something is being sent or fetched. */
export const Loading = memo(function Loading({
  modalVisible,
  translateKey = "salesOrderCartScreen.sending",
  iconType = "EvilIcons",
  iconName = "spinner",
  animation = "rotate",
  iconStyle,
}: LoadingProps) {
  if (!modalVisible) return null
  return (
    <Cover>
      <Motion name={animation} cycleMs={2000}>
        <Icon type={iconType} name={iconName} size={60} color={color.carrotOrange} style={iconStyle} />
      </Motion>
      <Text tx={translateKey} style={styles.text} />
    </Cover>
  )
})

const Cover = ({ children }: { children: ReactNode }) => (
  <View ref={useCover()} role="alert" aria-modal aria-busy style={styles.layer}>
    {children}
  </View>
)

const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    zIndex: 999,
    alignItems: "center",
    justifyContent: "center",
    gap: 16,
    padding: 24,
    backgroundColor: "rgba(0, 0, 0, 0.6)",
  },
  text: { fontFamily: typography.thin, fontSize: 22, color: color.light, textAlign: "center" },
})
