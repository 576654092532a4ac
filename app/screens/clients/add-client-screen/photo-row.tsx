import { observer } from "mobx-react-lite"
import { Pressable, StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Photo } from "../../../components/photo"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import type { CustomEntry } from "./fields"
import { Label, labelOf, Mark, type RowProps, rowStyles, useValue } from "./row"

/** A field that holds a photo. The whole row opens the camera; what lies on it does its own work. */
export const PhotoRow = observer(function PhotoRow({ entry, form }: RowProps) {
  const { clientStore } = useStores()
  const { readOnly } = clientStore
  const field = entry as CustomEntry // No other entry is a photo.
  const value = useValue(entry)
  const hasPhoto = Boolean(value)
  // A picture of a change that still waits may be known by its id alone, until the back office has told its address.
  const address = value && typeof value === "object" && "uri" in value ? value.uri : value
  const isSeen = typeof address === "string" && address !== ""

  return (
    <View style={rowStyles.row}>
      <Pressable
        role="button"
        aria-label={`${labelOf(entry)} ${translate("clientDetails.takePhoto")}`}
        disabled={readOnly}
        onPress={() => form.openCamera(field)}
        style={({ pressed }) => [StyleSheet.absoluteFill, pressed && rowStyles.pressed]}
      />
      <Label entry={entry} />
      <View pointerEvents="box-none" style={rowStyles.control}>
        {hasPhoto && !isSeen && <Icon name="image-outline" size={32} color={color.grey_500} />}
        {isSeen && (
          <Pressable
            role="img"
            aria-label={labelOf(entry)}
            hitSlop={4}
            onPress={() => form.openPicture(address)}
          >
            <Photo address={address} style={styles.thumbnail} />
          </Pressable>
        )}
        {hasPhoto && !readOnly && (
          <Pressable
            role="button"
            aria-label={`${translate("common.delete")} ${labelOf(entry)}`}
            onPress={() => clientStore.updateCustomFields(field.place, "")}
            style={styles.remove}
          >
            <Icon name="trash-outline" size={20} color={color.danger} />
          </Pressable>
        )}
      </View>
      {!readOnly && <Mark name={hasPhoto ? "pencil" : "camera-outline"} />}
    </View>
  )
})

const styles = StyleSheet.create({
  thumbnail: { width: 40, height: 40, borderRadius: 6 },
  // Away from the middle of the row and from its end, where a thumb that wants another photo comes down.
  remove: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    marginStart: "auto",
    marginEnd: 12,
  },
})
