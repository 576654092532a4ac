import { memo, useState } from "react"
import { Button } from "../../../../components/button"
import { ChoiceDialog } from "../../../../components/choice-dialog"

type MultiSelectPopupProps = {
  isVisible: boolean
  title?: string
  options: readonly { label: string; value: string }[]
  /** The caller's selection. */
  selected: readonly string[]
  onClose: () => void
  handleSubmit: (values: readonly string[]) => void
}

/** Selects one or more entries of a short list. */
export const MultiSelectPopup = memo(function MultiSelectPopup(props: MultiSelectPopupProps) {
  const { isVisible, title, options, selected, onClose, handleSubmit } = props
  /** After the first change, the ticks are independent of `selected`, also while the popup is closed. */
  const [ticked, setTicked] = useState<readonly string[]>()
  const choice = ticked ?? selected
  const toggle = (value: string) =>
    setTicked(choice.includes(value) ? choice.filter((other) => other !== value) : [...choice, value])

  return (
    <ChoiceDialog
      isVisible={isVisible}
      title={title}
      width="88%"
      options={options}
      chosen={choice}
      isMultiple
      onPress={toggle}
      onSubmit={() => handleSubmit(choice)}
      cancelButton={<Button kind="plain" tx="common.cancel" onPress={onClose} />}
    />
  )
})
