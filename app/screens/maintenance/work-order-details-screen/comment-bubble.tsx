import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { color, tailwindPalette, typography } from "../../../theme"
import { getFormattedDate } from "../../../utils"
import { MarkedText } from "./marked-text"

type Comment = RootStore["serviceStore"]["commentThreads"][number]

const tints: Readonly<Record<string, string>> = {
  red: "#f7cccc69",
  blue: "#ecfaff",
  orange: "#ffe7a552",
  black: "#e7e5e561",
  green: "#e6ffe9",
}

/** The first letter of a user's name. */
export const Badge = ({ name }: { name?: string | null }) => (
  <View style={styles.badge}>
    <Text style={styles.letter}>{name?.charAt(0).toUpperCase()}</Text>
  </View>
)

type CommentBubbleProps = {
  comment: Comment
  /** Whether the signed-in user has written the comment. */
  isOwn: boolean
  onOpenPictures: (addresses: string[]) => void
}

export const CommentBubble = ({ comment, isOwn, onOpenPictures }: CommentBubbleProps) => {
  const { color: name, content, createdAt, creator, isWaiting, media, refusal, type_name } = comment
  const tint = name && Object.hasOwn(tints, name) ? tints[name] : undefined
  return (
    <View style={[styles.line, isOwn && styles.ownLine]}>
      {!isOwn && <Badge name={creator?.name} />}
      <View style={[styles.bubble, isOwn && styles.own, !!tint && { backgroundColor: tint }]}>
        {media.length > 0 && (
          <View style={styles.pictures}>
            {media.map(({ _id, publicUrl }) => (
              <Pressable
                key={_id}
                role="button"
                aria-label={translate("camera.photo")}
                onPress={() => onOpenPictures(media.map((picture) => picture.publicUrl))}
              >
                <Photo address={publicUrl} style={styles.picture} />
                {isWaiting && <Progress />}
              </Pressable>
            ))}
          </View>
        )}
        {/* White text can't be read on a light tint. */}
        {!!content && (
          <MarkedText text={content} isLight={isOwn && !tint && type_name !== "system_message"} />
        )}
      </View>
      <View style={[styles.when, isOwn && styles.ownLine]}>
        {isWaiting && <Icon name="time-outline" size={14} color={color.grey_600} />}
        <Text style={[styles.time, !!refusal && styles.refusal]}>
          {isWaiting
            ? (refusal ?? translate("common.waitingToBeSent"))
            : getFormattedDate(new Date(createdAt), "YYYY-MM-DD h:mm A")}
        </Text>
      </View>
    </View>
  )
}

/** The upload progress of the picture. A separate observer, so that only this is redrawn. */
const Progress = observer(function Progress() {
  const { progress, done } = useStores().serviceStore.imageProgress
  if (done) return null
  return (
    <View role="progressbar" aria-valuenow={Math.round(progress * 100)} style={styles.track}>
      <View style={[styles.sent, { width: `${progress * 100}%` }]} />
    </View>
  )
})

const styles = StyleSheet.create({
  line: { flexDirection: "row", flexWrap: "wrap", alignItems: "flex-end", gap: 6, marginVertical: 5 },
  ownLine: { justifyContent: "flex-end" },
  badge: {
    width: 32,
    height: 32,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 16,
    backgroundColor: tailwindPalette.gray[200],
  },
  letter: { fontFamily: typography.bold, fontSize: 15 },
  bubble: {
    maxWidth: "80%",
    gap: 6,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: 14,
    backgroundColor: tailwindPalette.gray[100],
  },
  own: { backgroundColor: color.mariner },
  pictures: { flexDirection: "row", flexWrap: "wrap", gap: 6 },
  picture: { width: 110, height: 110, borderRadius: 8, backgroundColor: tailwindPalette.gray[200] },
  track: {
    position: "absolute",
    start: 6,
    end: 6,
    bottom: 6,
    height: 5,
    borderRadius: 3,
    overflow: "hidden",
    backgroundColor: "rgba(255, 255, 255, 0.7)",
  },
  sent: { height: 5, backgroundColor: color.green500 },
  when: { width: "100%", flexDirection: "row", alignItems: "center", gap: 4, paddingStart: 38 },
  time: { fontSize: 11, lineHeight: 16, color: color.grey_600 },
  refusal: { flexShrink: 1, color: color.danger },
})
