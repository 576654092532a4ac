import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { FlatList, Platform, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Icon } from "../../../components/icon"
import { ImageViewer } from "../../../components/image-viewer"
import { Pressable } from "../../../components/pressable"
import { NoRecords } from "../../../components/record-list"
import { Text, TextInput } from "../../../components/text"
import { VisionCamera } from "../../../components/vision-camera"
import { translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { color, tailwindPalette, typography } from "../../../theme"
import { showFailure, showToast } from "../../../utils"
import { EmptyCommentsIcon } from "../empty-states"
import { Badge, CommentBubble } from "./comment-bubble"

type NewComment = Parameters<RootStore["serviceStore"]["addCommentThread"]>[0]

/** The signed-in user. */
const useAuthor = () => {
  const { adminStore, authStore, representativeStore } = useStores()
  const { admin_id: id, name } = adminStore.adminData
  return authStore.isLoginAsAdmin ? { id, name } : representativeStore.repData
}

/** The comments on a work order, with their photos. */
export const Comments = observer(function Comments() {
  const { networkInfoStore, serviceStore } = useStores()
  const { bottom } = useSafeAreaInsets()
  const { commentThreads, selectedWorkOrder } = serviceStore
  const author = useAuthor()
  const [place] = useState(`${author.id} ${selectedWorkOrder._id}`)
  const [text, setText] = useState(() => serviceStore.halfWritten.get(place) ?? "")
  // The store keeps the text, since a notification can open another order above this one.
  useEffect(() => void serviceStore.halfWritten.set(place, text), [serviceStore, place, text])
  const [isCameraOpen, setIsCameraOpen] = useState(false)
  const [pictures, setPictures] = useState<readonly string[]>([])

  const add = async (comment: Pick<NewComment, "content" | "file">, stored?: () => void) => {
    const document_id = selectedWorkOrder._id
    if (!document_id) return
    try {
      const written = { ...comment, document_type: "workorder", document_id, type_name: "user_message" }
      const { state } = await serviceStore.addCommentThread(written, stored)
      if (state !== "accepted") showToast(translate("workOrders.commentSaved"), null, 3000, "info")
    } catch (error) {
      showFailure(error, 3000)
    }
  }
  /** The field is emptied as soon as the comment is stored. If that fails, the text stays. */
  const send = () =>
    new Promise<void>((resolve) => {
      const stored = () => {
        // Deleted from the store, too, since another order may be open above this one by now.
        if (serviceStore.halfWritten.get(place) === text) serviceStore.halfWritten.delete(place)
        setText((typed) => (typed === text ? "" : typed))
        resolve()
      }
      void add({ content: text.trim() }, stored).finally(resolve)
    })

  return (
    <View style={styles.thread}>
      {commentThreads.length === 0 ? (
        <View style={styles.list}>
          <NoRecords Drawing={EmptyCommentsIcon} tx="workOrders.emptyComments" />
        </View>
      ) : (
        <FlatList
          inverted
          data={commentThreads}
          keyExtractor={({ _id }) => _id}
          renderItem={({ item }) => (
            <CommentBubble
              comment={item}
              isOwn={!!author.id && item.creator?._id === author.id}
              onOpenPictures={setPictures}
            />
          )}
          keyboardShouldPersistTaps="handled"
          style={styles.list}
          contentContainerStyle={styles.messages}
        />
      )}
      <View style={[styles.composer, { paddingBottom: 8 + bottom }]}>
        <Badge name={author.name} />
        <TextInput
          multiline
          // In a browser, the field needs an initial height to grow from. On a phone, it would keep that
          // height, and not grow.
          numberOfLines={Platform.OS === "web" ? 1 : undefined}
          value={text}
          onChangeText={setText}
          aria-label={translate("comments.writeComment")}
          placeholder={`${translate("comments.writeComment")}...`}
          placeholderTextColor={color.grey_600}
          style={styles.input}
        />
        {networkInfoStore.isConnected && (
          <Pressable
            role="button"
            aria-label={translate("photoScreen.takePhoto")}
            onPress={() => setIsCameraOpen(true)}
            style={styles.button}
          >
            <Icon name="camera-outline" />
          </Pressable>
        )}
        <Pressable role="button" disabled={!text.trim()} onPress={send} style={styles.button}>
          <Text style={[styles.send, !text.trim() && styles.off]}>Send</Text>
        </Pressable>
      </View>
      {isCameraOpen && (
        <VisionCamera
          isVisible
          withDrawing
          onClose={() => setIsCameraOpen(false)}
          handleCapturePress={(_, file) => void add({ content: "", file })}
        />
      )}
      <ImageViewer isVisible={pictures.length > 0} images={pictures} onClose={() => setPictures([])} />
    </View>
  )
})

const styles = StyleSheet.create({
  thread: { flex: 1 },
  list: { flex: 1 },
  messages: { padding: 12 },
  composer: {
    flexDirection: "row",
    alignItems: "center",
    gap: 4,
    paddingHorizontal: 12,
    paddingTop: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: color.line,
  },
  input: {
    flex: 1,
    minHeight: 44,
    maxHeight: 120,
    marginStart: 4,
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderRadius: 22,
    fontSize: 15,
    backgroundColor: tailwindPalette.gray[100],
  },
  button: { minWidth: 44, height: 44, alignItems: "center", justifyContent: "center" },
  send: { fontFamily: typography.bold, fontSize: 16, color: color.azureRadiance },
  off: { color: color.grayChateau },
})
