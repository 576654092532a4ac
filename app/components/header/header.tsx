import { StyleSheet, View } from "react-native"
import { isRTL } from "../../i18n"
import { Icon } from "../icon"
import { Pressable } from "../pressable"
import { Text } from "../text"

type HeaderProps = {
  title?: string
  headerRightText?: string
  headerRightPress?: () => unknown
  navigation?: { goBack(): void }
  /** The colour of the back button and of the action. */
  color?: string
}

/** The header of a screen that draws its own in place of the navigator's. */
export const Header = ({ title, headerRightText, headerRightPress, navigation, color }: HeaderProps) => {
  const tint = color ? { color } : undefined
  return (
    <View style={styles.row}>
      <Pressable role="button" hitSlop={8} style={styles.side} onPress={() => navigation?.goBack()}>
        <Icon
          type="Feather"
          name={isRTL() ? "chevron-right" : "chevron-left"}
          size={33}
          color={color}
          style={styles.chevron}
        />
        <Text tx="common.back" style={[styles.text, tint]} numberOfLines={1} />
      </Pressable>
      <Text role="heading" style={styles.title} numberOfLines={1}>
        {title}
      </Text>
      {headerRightText ? (
        <Pressable role="button" style={[styles.side, styles.action]} onPress={() => headerRightPress?.()}>
          <Text style={[styles.text, tint]} numberOfLines={1}>
            {headerRightText}
          </Text>
        </Pressable>
      ) : (
        <View style={styles.side} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", height: 60, paddingTop: 15 },
  side: { flex: 1, flexDirection: "row", alignItems: "center", gap: 4 },
  // The icon has wide margins of its own, and the text beside it needs the room.
  chevron: { marginHorizontal: -8 },
  action: { justifyContent: "center" },
  text: { fontSize: 18, lineHeight: 30 },
  title: {
    flex: 2,
    alignSelf: "center",
    fontSize: 18,
    lineHeight: 30,
    fontWeight: "700",
    textAlign: "center",
  },
})
