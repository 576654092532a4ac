import { useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { StyleSheet } from "react-native"
import { ActivityScreen } from "../../../components/activity-screen"
import { Text, TextInput } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { beginDraft, jobOfDraft } from "../../../models/job-store/by-job"
import { getJobNavigationParams } from "../../../models/job-store/visit-jobs"
import { color } from "../../../theme"
import { showToast } from "../../../utils"

/** A note about the visit. */
export const NoteScreen = observer(function NoteScreen() {
  const { request } = getJobNavigationParams(useRoute())
  const { noteStore, visitStore } = useStores()

  const _handleSubmit = async () => {
    // The text is read now: if the visit ends by itself meanwhile, the store is emptied.
    const { message: content } = noteStore
    if (!content.trim()) {
      showToast(translate("note.emptyNoteError"), null, 1000, "danger")
      return false
    }
    const envelope = await visitStore.activityEnvelope(jobOfDraft("note", request))
    const failure = await noteStore.postNewNote({ ...envelope, content })
    if (failure) throw failure
    showToast(translate("note.noteSubmitted"), null, 2000, "success")
    noteStore.updateNote("")
    return true
  }

  return (
    <ActivityScreen titleTx="note.title" submittingTx="note.noteSubmitting" onSubmit={_handleSubmit}>
      <Text tx="note.writeNote" />
      <TextInput
        aria-label={translate("note.title")}
        placeholder={translate("loginScreen.placeHolder")}
        placeholderTextColor={color.palette.grey_500}
        multiline
        autoCorrect={false}
        returnKeyType="send"
        submitBehavior="newline"
        value={noteStore.message}
        onChangeText={(text) => {
          if (!noteStore.message) void beginDraft("note", request)
          noteStore.updateNote(text)
        }}
        style={styles.note}
      />
    </ActivityScreen>
  )
})

const lineHeight = 24

const styles = StyleSheet.create({
  note: {
    minHeight: 10 * lineHeight + 24,
    padding: 12,
    borderWidth: 1,
    borderRadius: 8,
    borderColor: color.line,
    fontSize: 16,
    lineHeight,
    textAlignVertical: "top",
    // On a phone, the field grows with its text by itself; a browser needs this style.
    ...({ fieldSizing: "content" } as object),
  },
})
