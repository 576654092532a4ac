import dayjs from "dayjs"
import { StyleSheet, View } from "react-native"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import type { RootStore } from "../../../models"
import { color } from "../../../theme"
import { dayText } from "../../../utils/dates"
import { leftToRight } from "../../../utils/text"

type ReminderCardProps = {
  reminder: RootStore["reminderStore"]["selectedReminders"][number]
  onPress: () => void
  onPicturePress: (address: string) => void
}

/** The picture is placed over the card, not in it: screen readers can't reach a button inside another one. */
export const ReminderCard = ({ reminder, onPress, onPicturePress }: ReminderCardProps) => {
  const picture = reminder.photo || reminder.cover_photo?.uri
  return (
    <View>
      <Pressable
        role="button"
        onPress={onPress}
        style={({ pressed }) => [styles.card, picture && styles.withPicture, pressed && styles.pressed]}
      >
        <Text style={styles.name}>{reminder.name}</Text>
        <Text>{reminder.content}</Text>
        <Text style={styles.until}>
          {`${translate("reminderScreen.validUntil")}${leftToRight(dayText(dayjs(reminder.to)))}`}
        </Text>
      </Pressable>
      {picture && (
        <Pressable
          role="button"
          aria-label={translate("reminderScreen.photo")}
          onPress={() => onPicturePress(picture)}
          style={styles.picture}
        >
          <Photo address={picture} style={StyleSheet.absoluteFill} />
        </Pressable>
      )}
    </View>
  )
}

const padding = 16
const pictureSize = 56

const styles = StyleSheet.create({
  card: {
    gap: 4,
    padding,
    borderWidth: 1,
    borderRadius: 10,
    borderColor: color.line,
    backgroundColor: color.light,
  },
  pressed: { backgroundColor: color.greyBackground },
  withPicture: { minHeight: pictureSize + 2 * padding, paddingEnd: pictureSize + 12 + padding },
  name: { fontSize: 16, fontWeight: "bold" },
  until: { fontSize: 12, color: color.palette.grey_600 },
  picture: {
    position: "absolute",
    top: padding,
    end: padding,
    width: pictureSize,
    height: pictureSize,
    borderRadius: 8,
    overflow: "hidden",
    backgroundColor: color.lightGray,
  },
})
