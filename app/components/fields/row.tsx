import { StyleSheet, View } from "react-native"
import { color } from "../../theme"
import { Icon } from "../icon"
import { Pressable } from "../pressable"
import { ShowMoreText } from "../show-more-text"
import { Text } from "../text"
import type { BasicField } from "./kinds"

/** An answer as text. The back office sends some answers as numbers. */
export const textOf = (answer: unknown) =>
  typeof answer === "string" || typeof answer === "number" ? `${answer}` : ""

type LabelProps = {
  field: BasicField
  isGrey?: boolean
  /** Called when the label is pressed. Without it, the press goes to the row. */
  onPress?: () => void
}

/** The name at the start of a row, with the star of a required field, and the description. */
export const Label = ({
  field: { name, required, isStarFirst, description },
  isGrey,
  onPress,
}: LabelProps) => (
  <View pointerEvents="box-none" style={styles.label}>
    <Pressable
      accessible={false}
      tabIndex={-1}
      pointerEvents={onPress ? "auto" : "none"}
      onPress={onPress}
      style={!description && styles.name}
    >
      <Text style={[styles.nameText, isGrey && rowStyles.grey]} numberOfLines={3}>
        {required && isStarFirst && <Text style={styles.star}>* </Text>}
        {name}
        {required && !isStarFirst && <Text style={styles.star}> *</Text>}
      </Text>
    </Pressable>
    {!!description && <ShowMoreText text={description} maxLength={35} textStyle={styles.description} />}
  </View>
)

/** The icon at the end of a row that shows what a press does. */
export const Mark = ({ name }: { name: string }) => (
  <View pointerEvents="none" style={rowStyles.mark}>
    <Icon name={name} size={20} color={color.palette.grey_500} />
  </View>
)

const styles = StyleSheet.create({
  label: {
    width: "38%",
    alignSelf: "stretch",
    justifyContent: "center",
    paddingVertical: 8,
    paddingEnd: 12,
  },
  // The label fills the row's height, so that it is easy to press.
  name: { flexGrow: 1, justifyContent: "center" },
  nameText: { fontSize: 14, lineHeight: 20 },
  description: { fontSize: 12, color: color.palette.grey_600 },
  star: { color: color.danger },
})

export const rowStyles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", minHeight: 56, paddingStart: 16, paddingEnd: 12 },
  pressed: { backgroundColor: color.greyBackground },
  grey: { color: color.palette.grey_500 },
  control: { flex: 1, flexDirection: "row", alignItems: "center" },
  mark: { width: 28, height: 44, alignItems: "center", justifyContent: "center" },
})
