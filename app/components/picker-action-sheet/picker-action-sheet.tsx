import { memo, type ReactNode, type Ref } from "react"
import { useWindowDimensions } from "react-native"
import { color } from "../../theme"
import { BottomSheet, type SheetHandle } from "../bottom-sheet"
import type { PickerOption } from "./options"
import { OptionsList, type OptionsListProps } from "./options-list"

type PickerActionSheetProps<Option extends PickerOption> = OptionsListProps<Option> & {
  id?: string
  /** Lets the caller open the sheet, and close it in `submitBtn`. */
  actionSheetRef?: Ref<SheetHandle>
  onClose?: () => void
}

/** A searchable picker that slides up from the bottom. */
export const PickerActionSheet = memo(function PickerActionSheet<Option extends PickerOption>({
  id = "pickerActionSheet",
  actionSheetRef,
  onClose,
  ...list
}: PickerActionSheetProps<Option>) {
  const { height } = useWindowDimensions()
  return (
    <BottomSheet
      id={id}
      ref={actionSheetRef}
      containerStyle={{ height: height / 1.2, backgroundColor: color.light }}
      gestureEnabled
      onClose={onClose}
    >
      <OptionsList {...list} />
    </BottomSheet>
  )
}) as <Option extends PickerOption>(props: PickerActionSheetProps<Option>) => ReactNode
