/*
 * Shows a list of photos that the parent owns, and reports additions and deletions to it. The grid
 * itself remembers only what is open: the camera, or the viewer with the index of the photo that
 * was tapped. A new photo goes from the camera straight to `onAdd`, and it appears once the parent
 * passes a longer list.
 */
import { useState } from "react"
import { StyleSheet, View } from "react-native"
import { type TxKey, translate } from "../../i18n"
import { color } from "../../theme"
import { doublePresses } from "../../utils/double-press"
import { hideToast } from "../../utils/toast"
import { Icon } from "../icon"
import { ImageViewer } from "../image-viewer"
import { Pressable } from "../pressable"
import { Text } from "../text"
import { VisionCamera } from "../vision-camera"
import { PhotoTile } from "./photo-tile"

/**
 * The addresses have to differ from each other, since each is also the React key of its cell.
 */
type PhotoGridProps = {
  titleTx: TxKey
  /** The addresses of the photos. */
  photos: readonly string[]
  /** With this many photos, the camera is no longer offered. */
  most: number
  onAdd: (photo: string) => void
  /**
   * The index is a place in `photos` as last rendered, so it is out of date once the parent has
   * removed something.
   */
  onRemove: (index: number) => void
}

/** Photos of a shelf, four to a line, with the camera that takes them. */
export const PhotoGrid = ({ titleTx, photos, most, onAdd, onRemove }: PhotoGridProps) => {
  const [isCameraOpen, setIsCameraOpen] = useState(false)
  // Undefined means that the viewer is closed. The first photo has index 0, so this has to be
  // compared with undefined and not tested for being truthy.
  const [viewed, setViewed] = useState<number>()
  // With `most` at 30, the button works at 29 photos and is disabled from 30 on, also when a
  // longer list is passed in.
  const isFull = photos.length >= most
  const take = () => {
    // Removes an older message, such as that there are no photos yet.
    hideToast()
    setIsCameraOpen(true)
  }
  // React calls `doublePresses` once and keeps the function it returns, which has to remember the
  // last press across renders. All delete buttons share it. After a tap on the first of two
  // photos, the second moves under the finger, and without this check the other half of a double
  // tap would delete it too. A quick press on another photo's button is ignored as well.
  const [isSecondPress] = useState(doublePresses)
  return (
    <View>
      <View style={styles.head}>
        <Text role="heading" tx={titleTx} style={styles.title} />
        <Pressable
          role="button"
          disabled={isFull}
          onPress={take}
          style={({ pressed }) => [styles.take, (pressed || isFull) && styles.faint]}
        >
          <Icon type="MaterialCommunityIcons" name="image-plus" size={22} color={color.azureRadiance} />
          <Text tx="PlanogramScreen.uploadPhoto" style={styles.takeText} />
        </Pressable>
      </View>
      <View style={styles.grid}>
        {photos.map((photo, index) => (
          <View key={photo} style={styles.cell}>
            <PhotoTile address={photo} onPress={() => setViewed(index)} style={styles.tile} />
            <Pressable
              role="button"
              aria-label={translate("common.delete")}
              hitSlop={9}
              onPress={() => isSecondPress() || onRemove(index)}
              style={styles.remove}
            >
              <Icon name="close-circle" size={26} color={color.danger} />
            </Pressable>
          </View>
        ))}
        {photos.length === 0 && (
          <View style={styles.cell}>
            <Pressable
              role="button"
              aria-label={translate("photoScreen.takePhoto")}
              onPress={take}
              style={({ pressed }) => [styles.tile, styles.add, pressed && styles.faint]}
            >
              <Icon name="add" size={32} color={color.palette.grey_600} />
            </Pressable>
          </View>
        )}
      </View>
      <ImageViewer
        isVisible={viewed !== undefined}
        images={photos}
        startIndex={viewed}
        onClose={() => setViewed(undefined)}
      />
      {isCameraOpen && (
        <VisionCamera isVisible onClose={() => setIsCameraOpen(false)} handleCapturePress={onAdd} />
      )}
    </View>
  )
}

/**
 * In a width of 360, the grid is 368 wide, each cell 92 and each photo 84, with gaps of 8 between
 * them. The delete icon is 26 wide, and its `hitSlop` of 9 on each side makes 44 to touch.
 */
const styles = StyleSheet.create({
  head: { flexDirection: "row", alignItems: "center", gap: 8 },
  title: { flex: 1, fontSize: 16, fontWeight: "bold" },
  take: { flexDirection: "row", alignItems: "center", gap: 6, minHeight: 44 },
  takeText: { color: color.azureRadiance },
  // Makes up for the padding of the outer tiles, so that the photos begin where the title does.
  grid: { flexDirection: "row", flexWrap: "wrap", marginHorizontal: -4 },
  cell: { width: "25%", padding: 4 },
  tile: { width: "100%", aspectRatio: 1 },
  remove: { position: "absolute", top: -3, end: -3, borderRadius: 13, backgroundColor: color.light },
  add: {
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1,
    borderStyle: "dashed",
    borderRadius: 8,
    borderColor: color.palette.grey_500,
  },
  faint: { opacity: 0.5 },
})
