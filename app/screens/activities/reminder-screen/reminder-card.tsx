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

export const ReminderCard = ({ reminder, onPress, onPicturePress }: ReminderCardProps) => {
  const picture = reminder.photo || reminder.cover_photo?.uri
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
    >
      <View style={styles.texts}>
        <Text style={styles.name}>{reminder.name}</Text>
        <Text>{reminder.content}</Text>
        <Text style={styles.until}>
          {`${translate("reminderScreen.validUntil")}${leftToRight(dayText(dayjs(reminder.to)))}`}
        </Text>
      </View>
      {picture && (
        <Pressable
          role="button"
          aria-label={translate("reminderScreen.photo")}
          onPress={() => onPicturePress(picture)}
        >
          <Photo address={picture} style={styles.picture} />
        </Pressable>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: {
    flexDirection: "row",
    gap: 12,
    padding: 16,
    borderWidth: 1,
    borderRadius: 10,
    borderColor: color.line,
    backgroundColor: color.light,
  },
  pressed: { backgroundColor: color.greyBackground },
  texts: { flex: 1, gap: 4 },
  name: { fontSize: 16, fontWeight: "bold" },
  until: { fontSize: 12, color: color.palette.grey_600 },
  picture: { width: 56, height: 56, borderRadius: 8, backgroundColor: color.lightGray },
})
