import { useEffect } from "react"
import { KeyboardAvoidingView, Platform, StyleSheet, View } from "react-native"
import ToastMessage, { type ToastConfig, type ToastConfigParams } from "react-native-toast-message"
import { color, palette, typography } from "../../theme"
import { keepToast, type ToastType } from "../../utils/toast"
import { Icon } from "../icon"
import { Text } from "../text"

const looks: Record<ToastType, { background: string; icon: string; iconColor: string }> = {
  success: { background: "#27ae60", icon: "check-circle-outline", iconColor: "white" },
  danger: { background: color.danger, icon: "close-circle-outline", iconColor: color.light },
  info: { background: palette.blue, icon: "alert-circle-outline", iconColor: "white" },
  warning: { background: palette.orange, icon: "alert-circle-outline", iconColor: "white" },
}

const layout = (type: ToastType) => {
  const { background, icon, iconColor } = looks[type]
  return ({ text1, props }: ToastConfigParams<{ count: number }>) =>
    text1 ? (
      // The toast moves across the buttons below, and they have to stay pressable.
      <View
        key={props.count}
        role="alert"
        aria-live="polite"
        pointerEvents="none"
        style={[styles.toast, { backgroundColor: background }]}
      >
        <Icon type="MaterialCommunityIcons" name={icon} size={25} color={iconColor} />
        <Text style={styles.text} numberOfLines={6}>
          {text1}
        </Text>
      </View>
    ) : null
}

export const toastConfig = {
  success: layout("success"),
  danger: layout("danger"),
  info: layout("info"),
  warning: layout("warning"),
} satisfies ToastConfig

/** Keeps toasts above the buttons at the bottom of a screen, such as the one that ends the visit. */
const ROOM_FOR_BUTTONS = 84

/** Where toasts show: once in the root, and once more in each window that covers the root. */
export const ToastHost = () => {
  useEffect(() => keepToast, [])
  return (
    // On an iPhone the toasts make room for the keyboard themselves.
    <KeyboardAvoidingView
      behavior="padding"
      enabled={Platform.OS === "android"}
      pointerEvents="box-none"
      style={styles.host}
    >
      <View pointerEvents="box-none" style={styles.room}>
        <ToastMessage config={toastConfig} bottomOffset={ROOM_FOR_BUTTONS} />
      </View>
    </KeyboardAvoidingView>
  )
}

const styles = StyleSheet.create({
  // A toast leaves the window at the bottom. A browser would make the page longer for it.
  host: { ...StyleSheet.absoluteFill, overflow: "hidden" },
  room: { flex: 1 },
  toast: {
    alignSelf: "center",
    flexDirection: "row",
    alignItems: "center",
    gap: 10,
    width: "90%",
    minHeight: 40,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 5,
  },
  text: { flex: 1, color: "white", fontFamily: typography.thin, fontSize: 14, lineHeight: 26 },
})
