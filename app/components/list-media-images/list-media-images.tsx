import { useRef, useState } from "react"
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native"
import { type TxKey, translate } from "../../i18n"
import { opensWithinPress, pickDocument } from "../../platform/document-picker"
import { links } from "../../platform/links"
import { color } from "../../theme"
import { sleep } from "../../utils/device"
import { doublePresses } from "../../utils/double-press"
import { allowedMediaTypes } from "../../utils/file-kinds"
import { generateUUID } from "../../utils/ids"
import { isKeptFile, keepFile, openKeptFile } from "../../utils/kept-files"
import { showNotKept, showTryAgain } from "../../utils/toast"
import { BottomSheet, type SheetHandle } from "../bottom-sheet"
import { Icon } from "../icon"
import { ImageViewer } from "../image-viewer"
import { MediaStrip } from "../media-strip"
import { Photo } from "../photo"
import { Pressable } from "../pressable"
import { Text } from "../text"
import { addressOf, fileIconOf, isPicture, type MediaItem } from "./media-item"

type ListMediaImagesProps = {
  media: readonly MediaItem[]
  /** Receives the new list after a file was picked or an item deleted. */
  onChange?: (media: MediaItem[]) => void
  /** Called to open the camera. The screen renders it, and adds its photo to `media` itself. */
  onChangeCamera?: (isOpen: true) => void
  /** Receives the item of a picked file. */
  onDocumentPicker?: (item: MediaItem) => void
  onDeleteMedia?: (id: string) => void
  /** Called for each press of the add button, before anything opens. */
  onPressTakePicture?: () => void
  /** Whether files of the phone can be attached too. */
  allowFromGallery?: boolean
  disabled?: boolean
  /** Whether there can be only one item. */
  isSingle?: boolean
  /** The style of the add button and of the row. */
  btnStyle?: StyleProp<ViewStyle>
}

const idsOf = (media: readonly MediaItem[]) => JSON.stringify(media.map(({ _id }) => _id))

/** The attached pictures and files, with a button to add more. */
export const ListMediaImages = (props: ListMediaImagesProps) => {
  const { media, allowFromGallery, disabled = false, isSingle = false, btnStyle } = props
  const latest = useRef(props)
  latest.current = props
  const sheet = useRef<SheetHandle>(null)
  const [viewed, setViewed] = useState<string>()

  // A copy of `media`, so that a deleted item disappears at once, even while the screen still has it.
  const [items, setItems] = useState<readonly MediaItem[]>([])
  const [received, setReceived] = useState<readonly MediaItem[]>([])
  if (received !== media) {
    setReceived(media)
    if (idsOf(received) !== idsOf(media)) setItems(media)
  }

  const open = (item: MediaItem) => {
    const address = addressOf(item)
    if (!address) return
    if (isPicture(item)) setViewed(address)
    // If no application can show the file, the system's error message isn't written for users.
    else if (isKeptFile(address)) openKeptFile(address).catch(showTryAgain)
    else void links.open(address)
  }

  const [isSecondPress] = useState(doublePresses)
  const remove = (item: MediaItem) => {
    if (isSecondPress()) return
    const left = items.filter((other) => other !== item)
    props.onDeleteMedia?.(item._id)
    setItems(left)
    props.onChange?.(left)
  }

  const attachFile = async () => {
    try {
      const file = await pickDocument(allowedMediaTypes)
      if (!file) return
      const uri = await keepFile(file.uri, /\.(\w+)$/.exec(file.name)?.[1])
      const item = { ...file, _id: generateUUID(), time: Date.now(), uri }
      latest.current.onChange?.([...latest.current.media, item])
      latest.current.onDocumentPicker?.(item)
    } catch (error) {
      showNotKept(error)
    }
  }

  const isFull = isSingle && media.length > 0
  return (
    <>
      {items.length > 0 && <MediaRow items={items} style={btnStyle} onOpen={open} onRemove={remove} />}
      <Pressable
        role="button"
        disabled={disabled || isFull}
        onPress={() => {
          props.onPressTakePicture?.()
          if (allowFromGallery) sheet.current?.show()
          else props.onChangeCamera?.(true)
        }}
        style={({ pressed }) => [styles.add, btnStyle, (pressed || disabled || isFull) && styles.faint]}
      >
        <Icon name="camera-outline" color={color.palette.grey_600} />
        <Text tx="workRequests.takePicture" style={styles.addText} />
      </Pressable>

      <BottomSheet id="upload-images" ref={sheet} gestureEnabled indicatorColor={color.dark}>
        <View style={styles.sheet}>
          <SheetRow
            icon="camera"
            tx="workRequests.takeAPicture"
            onPress={async () => {
              await sheet.current?.hide()
              latest.current.onChangeCamera?.(true)
            }}
          />
          <SheetRow
            icon="folder-open"
            tx="workRequests.uploadFilesImages"
            onPress={async () => {
              const hidden = sheet.current?.hide()
              if (!opensWithinPress) {
                // The system's file picker can't open while the sheet is still closing.
                await hidden
                await sleep(200)
              }
              await attachFile()
            }}
          />
        </View>
      </BottomSheet>
      <ImageViewer
        isVisible={!!viewed}
        images={viewed ? [viewed] : []}
        onClose={() => setViewed(undefined)}
      />
    </>
  )
}

type MediaRowProps = {
  items: readonly MediaItem[]
  style: StyleProp<ViewStyle>
  onOpen: (item: MediaItem) => void
  onRemove: (item: MediaItem) => void
}

const MediaRow = ({ items, style, onOpen, onRemove }: MediaRowProps) => (
  <MediaStrip
    items={items}
    style={style}
    renderItem={(item) => (
      <View>
        <Pressable
          role="button"
          aria-label={isPicture(item) ? translate("camera.photo") : item.name}
          onPress={() => onOpen(item)}
          style={styles.tile}
        >
          {isPicture(item) ? (
            <Photo address={addressOf(item)} priority="high" style={styles.picture} />
          ) : (
            <Icon {...fileIconOf(item)} size={tileSize} />
          )}
        </Pressable>
        <Pressable
          role="button"
          aria-label={translate("common.delete")}
          hitSlop={10}
          onPress={() => onRemove(item)}
          style={styles.remove}
        >
          <Icon name="close-circle" size={26} color={color.danger} />
        </Pressable>
      </View>
    )}
  />
)

type SheetRowProps = { icon: string; tx: TxKey; onPress: () => void }

const SheetRow = ({ icon, tx, onPress }: SheetRowProps) => (
  <Pressable
    role="button"
    onPress={onPress}
    style={({ pressed }) => [styles.sheetRow, pressed && styles.faint]}
  >
    <View style={styles.sheetIcon}>
      <Icon name={icon} color={color.light} />
    </View>
    <Text tx={tx} />
  </Pressable>
)

const tileSize = 76

const styles = StyleSheet.create({
  tile: { width: tileSize, height: tileSize, alignItems: "center", justifyContent: "center" },
  picture: { width: tileSize, height: tileSize, borderRadius: 8, backgroundColor: color.lightGray },
  remove: {
    position: "absolute",
    top: -8,
    end: -8,
    borderRadius: 13,
    backgroundColor: color.light,
  },
  add: {
    width: "100%",
    height: 67,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 10,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderStyle: "dashed",
    borderRadius: 8,
    borderColor: color.palette.grey_500,
  },
  addText: { flexShrink: 1, color: color.palette.grey_600 },
  faint: { opacity: 0.5 },
  sheet: { marginVertical: 20 },
  sheetRow: {
    minHeight: 64,
    flexDirection: "row",
    alignItems: "center",
    gap: 16,
    paddingHorizontal: 20,
  },
  sheetIcon: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 22,
    backgroundColor: color.primary,
  },
})
