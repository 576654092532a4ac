import { bothNames, capitalize } from "../../utils/text"

export type PickerOption = {
  _id: string
  name?: string | null
  local_name?: string | null
  /** The label of an option without a name. An option with this field is searched by it alone. */
  tag?: string | null
  is_selected?: boolean
}

export const optionLabel = ({ name, local_name, tag }: PickerOption, isRTL: boolean) =>
  capitalize((isRTL && local_name?.trim()) || name || tag || local_name || "")

export const optionWords = (option: PickerOption) =>
  "tag" in option ? (option.tag ?? "") : bothNames(option)

/** The selection after a tap on an option. With a single choice, a second tap clears it. */
export const toggledSelection = <Option extends PickerOption>(
  selection: Option[],
  option: Option,
  isMultiSelect: boolean,
) => {
  const others = selection.filter(({ _id }) => _id !== option._id)
  const wasSelected = others.length < selection.length
  if (wasSelected) return isMultiSelect ? others : []
  return [...(isMultiSelect ? selection : []), { ...option, is_selected: true }]
}
