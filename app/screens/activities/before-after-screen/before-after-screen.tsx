import { useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { StyleSheet, View } from "react-native"
import { ActivityScreen } from "../../../components/activity-screen"
import { ListMediaImages } from "../../../components/list-media-images"
import { Text } from "../../../components/text"
import { VisionCamera } from "../../../components/vision-camera"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { beginDraft, jobOfDraft } from "../../../models/job-store/by-job"
import { getJobNavigationParams } from "../../../models/job-store/visit-jobs"
import { showFailure, showToast } from "../../../utils"
import { PhotoLabels } from "../photo-labels"

const accent = "rgb(67,186,240)"

const lists = [
  { key: "start_media", label: "beforeAfterScreen.before" },
  { key: "end_media", label: "beforeAfterScreen.after" },
] as const

/** Photos of a place before and after the work. They are kept until they are submitted or the visit ends. */
export const BeforeAfterScreen = observer(function BeforeAfterScreen() {
  const { request } = getJobNavigationParams(useRoute())
  const { beforeAfterStore, tagStore, visitStore } = useStores()
  const { beforeAfterData } = beforeAfterStore
  /** The list to which the next photo is added. */
  const [target, setTarget] = useState<(typeof lists)[number]["key"]>()

  useEffect(() => {
    beforeAfterStore.getBeforeAfterDataFromRealm().catch(showFailure)
    return () => tagStore.resetSelectedTags()
  }, [beforeAfterStore, tagStore])

  const submit = async () => {
    if (beforeAfterData.start_media.length === 0 || beforeAfterData.end_media.length === 0)
      throw new Error(translate("beforeAfterScreen.emptyBeforeAfterProblem"))
    await beforeAfterStore.submitBeforeAfter(await visitStore.photoEnvelope(jobOfDraft("task", request)))
    showToast(translate("beforeAfterScreen.beforeAfterSubmitted"), null, 2000, "success")
    return true
  }

  return (
    <ActivityScreen titleTx="beforeAfterScreen.title" tint={accent} onSubmit={submit}>
      {lists.map(({ key, label }) => (
        <View key={key} style={styles.list}>
          <Text role="heading" tx={label} style={styles.label} />
          <ListMediaImages
            media={beforeAfterData[key]}
            onDeleteMedia={(id) => void beforeAfterStore.deleteMedia(id, key).catch(showFailure)}
            onChangeCamera={() => setTarget(key)}
            disabled={key === "end_media" && beforeAfterData.start_media.length === 0}
          />
        </View>
      ))}
      <PhotoLabels
        color={accent}
        caption={beforeAfterData.caption}
        onChangeCaption={(caption) =>
          void beforeAfterStore.updateBeforeAfterStoreByKey("caption", caption).catch(showFailure)
        }
      />
      {target && (
        <VisionCamera
          isVisible
          withDrawing
          onClose={() => setTarget(undefined)}
          handleCapturePress={(_, photo) => {
            if (lists.every(({ key }) => beforeAfterData[key].length === 0)) void beginDraft("task", request)
            void beforeAfterStore.addMediaToBeforeAfter(photo, target).catch(showFailure)
          }}
        />
      )}
    </ActivityScreen>
  )
})

const styles = StyleSheet.create({
  list: { gap: 8 },
  label: { fontSize: 14, fontWeight: "bold" },
})
