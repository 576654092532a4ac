import { useEffect, useRef, useState } from "react"
import { color } from "../../theme"
import type { SheetHandle } from "../bottom-sheet"
import { useLoading } from "../loading"
import { PickerActionSheet, type PickerOption } from "../picker-action-sheet"

export type Picker<Option extends PickerOption> = {
  /** The kind of the options, or the name of the field. */
  title: string
  isMultiSelect?: boolean
  /** Whether more options come when the list is scrolled to its end. */
  hasPages?: boolean
  /** Options that are already chosen have `is_selected`. */
  getOptions: () => readonly Option[] | Promise<readonly Option[]>
  onSubmit: (chosen: Option[]) => void
}

type OpenedPickerProps<Option extends PickerOption> = Picker<Option> & {
  options: readonly Option[]
  onClose: () => void
}

/** A picker that opens as soon as it is mounted. */
export const OpenedPicker = <Option extends PickerOption>({
  options,
  getOptions,
  onSubmit,
  ...picker
}: OpenedPickerProps<Option>) => {
  const sheet = useRef<SheetHandle>(null)
  useEffect(() => sheet.current?.show(), [])
  const [shown, setShown] = useState([...options])
  const { isLoading, load } = useLoading()

  return (
    <PickerActionSheet
      {...picker}
      actionSheetRef={sheet}
      options={shown}
      // Reads all options again: there may be more by now.
      getPage={() => void load(async () => setShown([...(await getOptions())]))}
      isLoading={isLoading}
      color={color.primary}
      submitBtn={(chosen) => {
        onSubmit(chosen)
        void sheet.current?.hide()
      }}
    />
  )
}
