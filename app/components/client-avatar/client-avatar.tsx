import { StyleSheet, View } from "react-native"
import { color } from "../../theme"
import { colorBasedOnAlphabet } from "../../utils/colors"
import { inkOn } from "../button"
import { Icon } from "../icon"
import { Text } from "../text"

type ClientAvatarProps = {
  name: string
  avatarColor: string
  isLocationVerified?: boolean
  /** Marks a verified place with a grey pin, for lists where a tick means something else. */
  hasPin?: boolean
  isRound?: boolean
}

/** The first letter of a client's name, with a mark if the client's place is verified. */
export const ClientAvatar = ({
  name,
  avatarColor,
  isLocationVerified,
  hasPin,
  isRound,
}: ClientAvatarProps) => (
  <View aria-hidden style={[styles.square, isRound && styles.round, { backgroundColor: avatarColor }]}>
    <Text style={[styles.letter, { color: inkOn(avatarColor) }]}>{firstLetter(name).toUpperCase()}</Text>
    {isLocationVerified && (
      <View style={styles.mark}>
        <Icon
          type="MaterialCommunityIcons"
          name={hasPin ? "map-marker" : "check-circle"}
          size={16}
          color={hasPin ? color.palette.grey_500 : color.success}
        />
      </View>
    )}
  </View>
)

/** Some clients have no name yet. */
const firstLetter = (name: string) => [...name.trim()][0] ?? "?"

export const avatarColorOf = (name?: string | null) =>
  colorBasedOnAlphabet(firstLetter(name ?? "").toLowerCase()).color

const styles = StyleSheet.create({
  square: { width: 44, height: 44, alignItems: "center", justifyContent: "center", borderRadius: 10 },
  round: { borderRadius: 22 },
  letter: { fontSize: 20, fontWeight: "bold" },
  mark: {
    position: "absolute",
    bottom: -4,
    end: -4,
    borderRadius: 9,
    padding: 1,
    backgroundColor: color.light,
  },
})
