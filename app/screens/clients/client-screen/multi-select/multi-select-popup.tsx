import { memo, useState } from "react"
import { Button } from "../../../../components/button"
import { ChoiceDialog } from "../../../../components/choice-dialog"

type MultiSelectPopupProps = {
  isVisible: boolean
  title?: string
  options: readonly { label: string; value: string }[]
  /** What the host holds as chosen. */
  selected: readonly string[]
  onClose: () => void
  handleSubmit: (values: readonly string[]) => void
}

/** Asks for one or more out of a short list. */
export const MultiSelectPopup = memo(function MultiSelectPopup(props: MultiSelectPopupProps) {
  const { isVisible, title, options, selected, onClose, handleSubmit } = props
  /** From the first tick on it lives apart from the host's choice, also while the popup is closed. */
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
