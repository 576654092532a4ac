/*
 * Renders what is open over the client form: the picker sheet, the camera, the date picker or the
 * picture viewer. The state comes from `useDialogs`, and the results go back there through
 * `_submit`, `keepPhoto` and `keepDate`. The sheet and the viewer stay mounted and get no content
 * while they aren't needed, whereas the camera and the date picker are mounted only while they are
 * open.
 */
import dayjs from "dayjs"
import { useColorScheme } from "react-native"
import { DateTimePicker } from "../../../components/date-time-picker"
import { ImageViewer } from "../../../components/image-viewer"
import { PickerActionSheet } from "../../../components/picker-action-sheet"
import { VisionCamera } from "../../../components/vision-camera"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import type { useDialogs } from "./use-dialogs"

type DialogsProps = { dialogs: ReturnType<typeof useDialogs> }

/** What is open over the form. */
export const Dialogs = ({ dialogs }: DialogsProps) => {
  const { clientStore } = useStores()
  const isDarkModeEnabled = useColorScheme() === "dark"
  // `dialog` shows its kind by the property it has: `camera`, `date` or `picture`. The picker and
  // the ref of its sheet are kept apart from it.
  const { dialog, picker, sheet, close } = dialogs

  return (
    <>
      <PickerActionSheet
        actionSheetRef={sheet}
        title={picker?.title ?? ""}
        options={picker?.options}
        isMultiSelect={picker?.isMultiSelect}
        hasPages={picker?.title === "chain"}
        // The whole list again: the back office may know more by now.
        getPage={() => picker && void dialogs.openPicker(picker.entry)}
        isLoading={!!dialogs.loadingEntry}
        color={color.primary}
        submitBtn={(chosen) => picker && dialogs._submit(picker, chosen)}
        onClose={dialogs.forget}
      />
      {dialog && "camera" in dialog && (
        <VisionCamera
          isVisible
          withDrawing
          onClose={close}
          handleCapturePress={(_, photo) => dialogs.keepPhoto(dialog.camera, photo)}
        />
      )}
      {dialog && "date" in dialog && (
        <DateTimePicker
          usePickerOnly
          showDatePicker
          date={dateOf(clientStore.client.customFields[dialog.date.place]?.value)}
          minimumDate={new Date()}
          isDarkModeEnabled={isDarkModeEnabled}
          closeAfterConfirm
          hidePicker={close}
          onConfirm={(date) => dialogs.keepDate(dialog.date, date)}
        />
      )}
      <ImageViewer
        isVisible={!!dialog && "picture" in dialog}
        images={dialog && "picture" in dialog ? [dialog.picture] : []}
        onClose={close}
      />
    </>
  )
}

/**
 * A custom value can be of any type, and only a string is read as a date: the number 12 isn't
 * taken for milliseconds. Text that is no date, such as "soon", gives undefined, so the date
 * picker gets no invalid Date.
 */
const dateOf = (value: unknown) => {
  const date = dayjs(typeof value === "string" ? value : "")
  return date.isValid() ? date.toDate() : undefined
}
