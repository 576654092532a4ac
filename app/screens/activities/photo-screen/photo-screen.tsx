import { useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { ActivityScreen } from "../../../components/activity-screen"
import { ListMediaImages } from "../../../components/list-media-images"
import { VisionCamera } from "../../../components/vision-camera"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { beginDraft, jobOfDraft } from "../../../models/job-store/by-job"
import { getJobNavigationParams } from "../../../models/job-store/visit-jobs"
import { showToast } from "../../../utils"
import { PhotoLabels } from "../photo-labels"

const accent = "rgb(255,59,48)"

/** Photos of a visit, with their tags and a caption. */
export const PhotoScreen = observer(function PhotoScreen() {
  const { request } = getJobNavigationParams(useRoute())
  const { photoDetailsStore, tagStore, visitStore } = useStores()
  const { caption, image, images } = photoDetailsStore
  const [isCameraOpen, setIsCameraOpen] = useState(false)

  useEffect(() => {
    photoDetailsStore.updateCaption("")
    return () => photoDetailsStore.resetState()
  }, [photoDetailsStore])

  const submit = async () => {
    if (images.length === 0) {
      showToast(translate("photoScreen.capturePhoto"), null, 2000, "danger")
      return false
    }
    const envelope = await visitStore.photoEnvelope(jobOfDraft("photos", request))
    await photoDetailsStore.submitPhoto({ ...envelope, photo: image })
    showToast(translate("photoScreen.photoSubmitted"), null, 2000, "success")
    tagStore.resetSelectedTags()
    return true
  }

  return (
    <ActivityScreen titleTx="photoScreen.title" tint={accent} onSubmit={submit}>
      <ListMediaImages
        media={images}
        onChange={(left) => {
          const ids = left.map(({ _id }) => _id)
          photoDetailsStore.updateImages(images.filter(({ _id }) => ids.includes(_id)))
        }}
        onChangeCamera={setIsCameraOpen}
      />
      <PhotoLabels color={accent} caption={caption} onChangeCaption={photoDetailsStore.updateCaption} />
      {isCameraOpen && (
        <VisionCamera
          isVisible
          withDrawing
          onClose={() => setIsCameraOpen(false)}
          handleCapturePress={(_, photo) => {
            if (images.length === 0) void beginDraft("photos", request)
            photoDetailsStore.updateImages([...images, photo])
          }}
        />
      )}
    </ActivityScreen>
  )
})
