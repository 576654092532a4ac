import { StyleSheet, View } from "react-native"
import { Icon } from "../../components/icon"
import { Text } from "../../components/text"
import { color } from "../../theme"

type ClientAvatarProps = { name: string; avatarColor: string; isLocationVerified: boolean }

/** The first letter of a client's name, with a mark when his place is verified. */
export const ClientAvatar = ({ name, avatarColor, isLocationVerified }: ClientAvatarProps) => (
  <View aria-hidden style={[styles.square, { backgroundColor: avatarColor }]}>
    <Text style={styles.letter}>{firstLetter(name).toUpperCase()}</Text>
    {isLocationVerified && (
      <View style={styles.mark}>
        <Icon type="MaterialCommunityIcons" name="check-circle" size={16} color={color.success} />
      </View>
    )}
  </View>
)

/** Some clients have no name yet. */
export const firstLetter = (name: string) => [...name.trim()][0] ?? "?"

const styles = StyleSheet.create({
  square: { width: 44, height: 44, alignItems: "center", justifyContent: "center", borderRadius: 10 },
  letter: { fontSize: 20, fontWeight: "bold", color: color.light },
  mark: {
    position: "absolute",
    bottom: -4,
    end: -4,
    borderRadius: 9,
    padding: 1,
    backgroundColor: color.light,
  },
})
