import { type RouteProp, useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { StyleSheet } from "react-native"
import { ActivityScreen } from "../../../components/activity-screen"
import { PhotoGrid, UploadOverlay } from "../../../components/photo-grid"
import { Pressable } from "../../../components/pressable"
import { SwitchMark } from "../../../components/switch-mark"
import { Text, TextInput } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { confirmed, showFailure, showToast } from "../../../utils"
import { ModelStrip } from "./model-strip"

type Params = { planoGramModel: readonly string[]; mslName: string; mslId: string }

const tell = (error: unknown) => showFailure(error, 10_000)

/** Photos of a shelf, with the pictures that show how it should look. */
export const PlanogramScreen = observer(function PlanogramScreen() {
  const { mslId, planoGramModel } = useRoute<RouteProp<{ planogram: Params }>>().params
  const { storeCheckStore } = useStores()
  const { activeUploadIndex, mostPhotos, selectedPlanGramImagesModel: photos } = storeCheckStore
  const [said] = useState(() => storeCheckStore.complianceSaid(mslId))
  const [doesComply, setDoesComply] = useState(said.doesComply)
  const [reason, setReason] = useState(said.reason)

  useEffect(() => {
    storeCheckStore.getPlanoGramModelImages(mslId).catch(tell)
  }, [storeCheckStore, mslId])

  const isReady = () => {
    if (photos.length > 0) return confirmed({ titleTx: "common.submitMessage" })
    showToast(translate("PlanogramScreen.noData"), null, 10_000, "danger")
    return false
  }

  return (
    <ActivityScreen
      titleTx="PlanogramScreen.planogram"
      isReady={isReady}
      cover={<UploadOverlay uploaded={activeUploadIndex} total={photos.length} />}
      onSubmit={() =>
        storeCheckStore.uploadImagesToMediaServices(mslId, doesComply, reason).then(
          () => true,
          (error) => {
            tell(error)
            return false
          },
        )
      }
    >
      <ModelStrip received={planoGramModel} fetchAgain={() => storeCheckStore.getPlanoGram(mslId)} />
      <PhotoGrid
        titleTx="PlanogramScreen.actualPhotos"
        photos={photos}
        most={mostPhotos}
        onAdd={(photo) => void storeCheckStore.addSingleImage(mslId, photo).catch(tell)}
        onRemove={(index) => void storeCheckStore.deleteSingleImage(mslId, index).catch(tell)}
      />
      <Pressable
        role="switch"
        aria-checked={doesComply}
        onPress={() => setDoesComply(!doesComply)}
        style={styles.compliance}
      >
        <Text tx="PlanogramScreen.planogramCompliance" style={styles.title} />
        <SwitchMark isOn={doesComply} tint="#2ecc71" />
      </Pressable>
      {!doesComply && (
        <TextInput
          aria-label={translate("PlanogramScreen.reason")}
          placeholder={translate("PlanogramScreen.reason")}
          placeholderTextColor={color.palette.grey_500}
          multiline
          returnKeyType="done"
          value={reason}
          onChangeText={setReason}
          style={styles.reason}
        />
      )}
    </ActivityScreen>
  )
})

const lineHeight = 22

const styles = StyleSheet.create({
  compliance: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 48 },
  title: { flex: 1, fontSize: 16, fontWeight: "bold" },
  reason: {
    minHeight: 6 * lineHeight + 24,
    padding: 12,
    borderWidth: 1,
    borderRadius: 8,
    borderColor: color.palette.grey_500,
    fontSize: 16,
    lineHeight,
    textAlignVertical: "top",
  },
})
