/*
 * Draws two rows of the field sheet: photos that the user takes, and pictures that can only be
 * looked at. Both read their answer through the form, spread it into a list and draw a Thumbnail
 * for each item, so a single value and an array are handled alike. The camera and the viewer are
 * opened with the form's `open`, which hands them the function that closes them. An answer isn't
 * changed in place: adding or removing a photo writes a new list, and the observing row redraws
 * from it.
 */
import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { type FieldProps, Label, rowStyles, useAnswer, useForm } from "../../../components/fields"
import { Icon } from "../../../components/icon"
import { ImageViewer } from "../../../components/image-viewer"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { VisionCamera } from "../../../components/vision-camera"
import { translate } from "../../../i18n"
import { color } from "../../../theme"
import { confirmed } from "../../../utils"
import type { SheetField } from "./open-entries"

/** The most photos in a field that takes several. */
const mostPhotos = 9

/**
 * An item is either the address itself or an object that carries it in `uri`. Object(null) and
 * Object(undefined) give an empty object, so a missing item yields "" and doesn't throw.
 */
const addressOf = (item: unknown): string => (typeof item === "string" ? item : (Object(item).uri ?? ""))

type ThumbnailProps = { item: unknown; label: string; onPress?: () => void; onLongPress?: () => void }

/**
 * Without `onPress` the Pressable is disabled as a whole, so `onLongPress` has no effect on its
 * own.
 */
export const Thumbnail = ({ item, label, onPress, onLongPress }: ThumbnailProps) => (
  <Pressable
    role="img"
    aria-label={label}
    disabled={!onPress}
    onPress={onPress}
    onLongPress={onLongPress}
    style={styles.thumbnail}
  >
    <Photo address={addressOf(item)} style={styles.photo} />
  </Pressable>
)

/** Photos taken with the application's own camera. A long press removes one. */
export const MediaRow = observer(function MediaRow({ field }: FieldProps<SheetField>) {
  const { answers, open } = useForm()
  // No answer gives [], one photo gives a list of one, and a list is copied. The code below can
  // rely on an array.
  const photos = [useAnswer(field) ?? []].flat()
  const isLocked = field.readOnly ?? false
  // A field that isn't an array takes one photo. One that is takes up to nine: with 8 photos
  // another can be added, with 9 the button goes away.
  const canAdd = photos.length === 0 || (field.definition.isArray && photos.length < mostPhotos)

  // The camera hands over an address and a photo, and only the photo is kept. The answer is
  // written as a list even when the field takes a single photo.
  const takePhoto = () =>
    open((close) => (
      <VisionCamera
        isVisible
        withDrawing
        onClose={close}
        handleCapturePress={(_address, photo) => answers.write(field, [...photos, photo])}
      />
    ))
  const askToDelete = async (index: number) => {
    const isMeant = await confirmed({
      title: translate("retailExcution.deleteImage", { index: photos.length - index }),
      yesTx: "common.delete",
      noTx: "common.cancel",
    })
    // Filters by position and not by value, so of two equal photos only the pressed one goes.
    // Removing the last one leaves an empty list, whereas the trash button writes null.
    const kept = photos.filter((_photo, at) => at !== index)
    if (isMeant) answers.write(field, kept)
  }

  // A locked field can't be changed from here: its photos still open in the viewer, but the long
  // press and the trash button are gone. If it has no photo, a grey, disabled camera shows that it
  // is empty.
  return (
    <View style={rowStyles.row}>
      <Label field={field} />
      <View style={styles.photos}>
        {photos.map((photo, index) => (
          <Thumbnail
            key={Object(photo)._id ?? index}
            item={photo}
            label={`${field.name} ${index + 1}`}
            onPress={() =>
              open((close) => <ImageViewer isVisible images={[addressOf(photo)]} onClose={close} />)
            }
            onLongPress={isLocked ? undefined : () => askToDelete(index)}
          />
        ))}
        {canAdd && (!isLocked || photos.length === 0) && (
          <Pressable
            role="button"
            aria-label={`${field.name} ${translate("photoScreen.takePhoto")}`}
            disabled={isLocked}
            onPress={takePhoto}
            style={({ pressed }) => [styles.button, pressed && rowStyles.pressed]}
          >
            <Icon
              name={photos.length > 0 ? "add-circle-outline" : "camera-outline"}
              size={28}
              color={isLocked ? color.palette.grey_500 : color.success}
            />
          </Pressable>
        )}
      </View>
      {photos.length > 0 && !isLocked && (
        <Pressable
          role="button"
          aria-label={`${translate("common.delete")} ${field.name}`}
          onPress={() => answers.write(field, null)}
          style={({ pressed }) => [styles.button, pressed && rowStyles.pressed]}
        >
          <Icon name="trash-outline" size={22} color={color.danger} />
        </Pressable>
      )}
    </View>
  )
})

/** Pictures that the back office shows to the representative. */
export const ImageRow = observer(function ImageRow({ field }: FieldProps<SheetField>) {
  const { open } = useForm()
  // A missing answer becomes one empty address, so the row still shows a blank thumbnail. That one
  // can't be pressed, since there is nothing to view.
  const pictures = [useAnswer(field) ?? ""].flat()
  return (
    <View style={rowStyles.row}>
      <Label field={field} />
      <View style={styles.photos}>
        {pictures.map((picture, index) => (
          <Thumbnail
            key={index}
            item={picture}
            label={field.name}
            onPress={
              addressOf(picture)
                ? () =>
                    open((close) => <ImageViewer isVisible images={[addressOf(picture)]} onClose={close} />)
                : undefined
            }
          />
        ))}
      </View>
    </View>
  )
})

/**
 * The buttons measure 44 by 44 around icons of 22 or 28, so the area that takes a press is larger
 * than what is drawn.
 */
const styles = StyleSheet.create({
  photos: {
    flex: 1,
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    gap: 8,
    paddingVertical: 8,
  },
  thumbnail: {
    width: 50,
    height: 50,
    borderRadius: 6,
    overflow: "hidden",
    backgroundColor: color.lightGray,
  },
  photo: { width: "100%", height: "100%" },
  button: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
})
