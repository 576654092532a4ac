import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { translate } from "../../i18n"
import { color } from "../../theme"
import type { KeptPhoto } from "../../utils/kept-files"
import { Icon } from "../icon"
import { ImageViewer } from "../image-viewer"
import { Photo } from "../photo"
import { Pressable } from "../pressable"
import { VisionCamera } from "../vision-camera"
import { useAnswer, useForm } from "./fields-frame"
import type { FieldProps } from "./kinds"
import { Label, Mark, rowStyles } from "./row"

type PhotoRowProps = FieldProps & {
  /** What the form keeps of a photo. When left out: its whole record. */
  toAnswer?: (photo: KeptPhoto) => unknown
}

/** A field with a photo. A press on the row opens the camera, except on the photo and the delete button. */
export const PhotoRow = observer(function PhotoRow({ field, toAnswer = (photo) => photo }: PhotoRowProps) {
  const { answers, isReadOnly, kinds, open } = useForm()
  const answer = useAnswer(field)
  const address = answer && typeof answer === "object" && "uri" in answer ? answer.uri : answer
  const hasPhoto = typeof address === "string" && address !== ""
  const isLocked = isReadOnly || field.readOnly

  const takePhoto = () =>
    open((close) => (
      <VisionCamera
        isVisible
        withDrawing
        onClose={close}
        handleCapturePress={(_, photo) => answers.write(field, toAnswer(photo))}
      />
    ))

  return (
    <View style={rowStyles.row}>
      <Pressable
        role="button"
        aria-label={`${field.name} ${translate("clientDetails.takePhoto")}`}
        disabled={isLocked}
        onPress={takePhoto}
        style={({ pressed }) => [StyleSheet.absoluteFill, pressed && rowStyles.pressed]}
      />
      <Label field={field} />
      <View pointerEvents="box-none" style={rowStyles.control}>
        {hasPhoto && (
          <Pressable
            role="img"
            aria-label={field.name}
            hitSlop={4}
            onPress={() => open((close) => <ImageViewer isVisible images={[address]} onClose={close} />)}
          >
            <Photo address={address} style={styles.thumbnail} />
          </Pressable>
        )}
        {hasPhoto && !isLocked && (
          <Pressable
            role="button"
            aria-label={`${translate("common.delete")} ${field.name}`}
            onPress={() => answers.write(field, kinds[field.type]?.empty)}
            style={styles.remove}
          >
            <Icon name="trash-outline" size={20} color={color.danger} />
          </Pressable>
        )}
      </View>
      {!isLocked && <Mark name={hasPhoto ? "pencil" : "camera-outline"} />}
    </View>
  )
})

const styles = StyleSheet.create({
  thumbnail: { width: 40, height: 40, borderRadius: 6 },
  // Away from the middle and the end of the row, where the user presses to take another photo.
  remove: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    marginStart: "auto",
    marginEnd: 12,
  },
})
