/*
 * Builds the demos for taking, attaching, viewing and signing pictures, along with a barcode
 * scanner and a slider, and exports them as one list of titled sections. Each demo holds its own
 * state, hands it to the component it shows, and lets the component's callbacks write it back. The
 * demos share only the constants at the top, which they copy or slice but never change in place.
 * Overlays such as the camera and the scanner are mounted while a state value says so, and closing
 * them means resetting that value. Some demos print their result in a text with a test id, such as
 * "size" or "code".
 */
import { useState } from "react"
import { View } from "react-native"
import { BarCode } from "../../../components/bar-code"
import { Button } from "../../../components/button"
import { ImageViewer } from "../../../components/image-viewer"
import { images } from "../../../components/images"
import { ListMediaImages, type MediaItem } from "../../../components/list-media-images"
import { Photo } from "../../../components/photo"
import { PhotoField } from "../../../components/photo-field"
import { PhotoGrid } from "../../../components/photo-grid"
import { SignatureCanvas } from "../../../components/signature-canvas"
import { Slider } from "../../../components/slider"
import { Text } from "../../../components/text"
import { VisionCamera } from "../../../components/vision-camera"
import { type RootStore, RootStoreProvider } from "../../../models"
import { assetUri } from "../../../platform/asset"
import { showToast } from "../../../utils/toast"
import { both, type Section } from "../section"

/**
 * Gives a visible sign that a callback ran, for presses that change nothing else in the demo.
 */
const say = (what: string) => showToast(what, null, 1000, "info")
/**
 * URI strings, made once when the module loads. The demos use them as state, as keys and as ids,
 * so the four must stay distinct.
 */
const pictures = [images.step1, images.photo, images.audit, images.step2].map(assetUri)
/**
 * Comes after the four pictures in the viewer's list, so its index there is 4.
 */
const missing = "/nowhere.jpg"

// The only store that the camera uses.
const stores = { networkInfoStore: { isConnected: true } } as RootStore

/**
 * The camera is mounted only while `opened` is set, and `onClose` is what unsets it. A capture
 * alone stores the photo and leaves `opened` as it is.
 */
const CameraDemo = () => {
  // One value holds both whether the camera is open and in which mode, so a mode can't linger once
  // it is closed.
  const [opened, setOpened] = useState<"plain" | "drawing">()
  const [photo, setPhoto] = useState("")
  // Filled in when the photo has loaded, from the loaded source and not from the 400-high box. A
  // source of 1200 by 1600 gives "1200 × 1600". Until a new photo loads, the text keeps the size
  // of the one before.
  const [size, setSize] = useState("")
  return (
    <RootStoreProvider value={stores}>
      <Button text="Take a photo" onPress={() => setOpened("plain")} />
      <Button text="Take a photo and draw on it" onPress={() => setOpened("drawing")} />
      {opened && (
        <VisionCamera
          isVisible
          withDrawing={opened === "drawing"}
          handleCapturePress={setPhoto}
          onClose={() => setOpened(undefined)}
        />
      )}
      {!!photo && (
        <View role="img" aria-label="Photo">
          <Photo
            address={photo}
            onLoad={({ source: { width, height } }) => setSize(`${width} × ${height}`)}
            contentFit="contain"
            style={{ height: 400 }}
          />
        </View>
      )}
      <Text testID="size">{size}</Text>
    </RootStoreProvider>
  )
}

/**
 * The code outlives the scanner because it is kept here: closing unmounts the scanner, and the
 * text goes on showing the last code read.
 */
const ScannerDemo = () => {
  const [isOpen, setIsOpen] = useState(false)
  const [code, setCode] = useState("")
  return (
    <>
      <Button text="Scan a barcode" onPress={() => setIsOpen(true)} />
      <Text testID="code">{code}</Text>
      {isOpen && (
        <BarCode
          hideMe={() => setIsOpen(false)}
          onBarCodeDeceted={(read) => {
            // Storing the code doesn't close the scanner, so a successful read has to do both.
            // `hideMe` only closes, which leaves an earlier code in place.
            setCode(read)
            setIsOpen(false)
          }}
        />
      )}
    </>
  )
}

/**
 * The grid gets its photos from this state, and both callbacks replace the array instead of
 * changing it, which is what makes React render again. Removal goes by position, not by value, so
 * a photo that is there twice loses just one copy: index 0 of [a, b, a] leaves [b, a].
 */
const PhotoGridDemo = () => {
  const [photos, setPhotos] = useState(pictures)
  return (
    <RootStoreProvider value={stores}>
      <PhotoGrid
        titleTx="PlanogramScreen.actualPhotos"
        photos={photos}
        most={6}
        onAdd={(photo) => setPhotos([...photos, photo])}
        onRemove={(index) => setPhotos(photos.filter((_, place) => place !== index))}
      />
    </RootStoreProvider>
  )
}

/**
 * Covers the shapes that the list gets: images with a `uri`, a file with a name, and a file with
 * neither name nor `uri`. Every item has its own `_id`; for the images that is the URI.
 */
const attached: MediaItem[] = [
  ...pictures.map((uri) => ({ _id: uri, uri, media_type: "image" })),
  { _id: "pdf", media_type: "application/pdf", name: both("Price list", "قائمة الأسعار") },
  { _id: "xls", media_type: "application/vnd.ms-excel" },
]

/**
 * The first list can be edited: it reports changes through `onChange`, and `onChangeCamera` sets
 * the flag that mounts the camera here, beside the lists. A captured photo is then appended to the
 * same state. The other two lists are fixed: one item with `isSingle`, and an empty disabled one.
 */
const AttachmentsDemo = () => {
  const [media, setMedia] = useState(attached)
  const [isTaking, setIsTaking] = useState(false)
  return (
    <RootStoreProvider value={stores}>
      <ListMediaImages media={media} onChange={setMedia} onChangeCamera={setIsTaking} allowFromGallery />
      <ListMediaImages media={attached.slice(0, 1)} isSingle />
      <ListMediaImages media={[]} disabled />
      {isTaking && (
        <VisionCamera
          isVisible
          withDrawing
          handleCapturePress={(_, photo) => setMedia([...media, photo])}
          onClose={() => setIsTaking(false)}
        />
      )}
    </RootStoreProvider>
  )
}

/**
 * An empty string means that nothing is signed. The text shows the word "signed" in place of the
 * saved value, and goes blank again when the canvas is cleared.
 */
const SignatureDemo = () => {
  const [signature, setSignature] = useState("")
  return (
    <>
      <SignatureCanvas onSave={setSignature} handleOnClear={() => setSignature("")} />
      <Text testID="signature">{signature && "signed"}</Text>
    </>
  )
}

/**
 * No camera opens here: a press on the first field's camera button puts in the first picture, and
 * closing sets the photo back to undefined, the empty state. The second field is disabled and has
 * a fixed picture.
 */
const PhotoFieldDemo = () => {
  const [photo, setPhoto] = useState<{ uri: string }>()
  return (
    <View style={{ marginHorizontal: -16, paddingTop: 24, gap: 40 }}>
      <PhotoField
        name={both("Shop front", "واجهة المتجر")}
        imageSource={photo}
        onCameraPress={() => setPhoto({ uri: pictures[0] ?? "" })}
        onClosePress={() => setPhoto(undefined)}
        onImagePress={() => say("photo")}
      />
      <PhotoField
        name={both("Cheque photo", "صورة الشيك")}
        preset="square"
        imageSource={{ uri: pictures[1] }}
        disabled
        onCameraPress={() => say("camera")}
      />
    </View>
  )
}

/**
 * `shown` is the index to start from, and undefined means closed. The test has to be against
 * undefined, because index 0, the first picture, is falsy. Button "1" sets 0, button "4" sets 3,
 * and the last button sets 4, the missing one.
 */
const ViewerDemo = () => {
  const [shown, setShown] = useState<number>()
  return (
    <>
      {pictures.map((_, index) => (
        <Button key={index} text={`${index + 1}`} onPress={() => setShown(index)} />
      ))}
      <Button text="A missing one" onPress={() => setShown(pictures.length)} />
      <ImageViewer
        isVisible={shown !== undefined}
        images={[...pictures, missing]}
        startIndex={shown}
        onClose={() => setShown(undefined)}
      />
    </>
  )
}

/**
 * The width starts at 576, within the range of 200 to 830, and goes back into the slider on each
 * change, so the text and the slider show the same number.
 */
const SliderDemo = () => {
  const [width, setWidth] = useState(576)
  return (
    <>
      <Slider
        label="Width"
        minimumValue={200}
        maximumValue={830}
        step={1}
        value={width}
        onValueChange={setWidth}
      />
      <Text testID="width">{width}</Text>
    </>
  )
}

/**
 * Titles are shown as they stand, without a translation. A `Demo` is a component, not an element,
 * so its state starts when it is mounted.
 */
export const captureSections: Section[] = [
  { title: "Camera", Demo: CameraDemo },
  { title: "Barcode scanner", Demo: ScannerDemo },
  { title: "Attachments", Demo: AttachmentsDemo },
  { title: "Picture viewer", Demo: ViewerDemo },
  { title: "Signature", Demo: SignatureDemo },
  {
    title: "Kept signature",
    // Starts from a signature that is already there. It needs no state, since saving only shows a
    // toast.
    Demo: () => <SignatureCanvas onSave={() => say("signed")} signatureValue={pictures[0]} />,
  },
  { title: "Photo field", Demo: PhotoFieldDemo },
  { title: "Photo grid", Demo: PhotoGridDemo },
  { title: "Slider", Demo: SliderDemo },
]
