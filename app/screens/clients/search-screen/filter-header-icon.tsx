import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color } from "../../../theme"

type FilterHeaderIconProps = {
  /** How many filters are chosen. */
  selectedTags: number
  onPress: () => void
}

export const FilterHeaderIcon = ({ selectedTags, onPress }: FilterHeaderIconProps) => (
  <Pressable
    role="button"
    aria-label={[translate("searchScreen.chooseTags"), selectedTags || ""].join(" ").trim()}
    onPress={onPress}
    style={styles.button}
  >
    <Icon type="Ionicons" name="filter" size={26} />
    {selectedTags > 0 && (
      <View style={styles.badge}>
        <Text style={styles.count}>{selectedTags}</Text>
      </View>
    )}
  </Pressable>
)

const styles = StyleSheet.create({
  button: { width: 48, height: 48, alignItems: "center", justifyContent: "center" },
  badge: {
    position: "absolute",
    top: 4,
    end: 2,
    minWidth: 20,
    height: 20,
    alignItems: "center",
    paddingHorizontal: 4,
    borderWidth: 1,
    borderColor: color.primary,
    borderRadius: 10,
    backgroundColor: color.light,
  },
  count: { fontSize: 11, lineHeight: 18, fontWeight: "bold" },
})
