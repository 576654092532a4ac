import { useState } from "react"
import { translate } from "../../i18n"
import { color } from "../../theme"
import { Button } from "../button"
import { ChoiceDialog } from "../choice-dialog"

type SingleListSelectProps<Row extends object> = {
  isVisible: boolean
  title?: string | null
  /** The rows, as they are when the dialog opens. */
  data: readonly Row[]
  /** The field that identifies a row. */
  id: keyof Row & string
  /** The field that labels a row. */
  name: keyof Row & string
  handleSubmit: (row: Row, position: number) => void
  /** Called first by either button: it hides the dialog. */
  closeModal: () => void
  onCancel?: () => void
  hideCancel?: boolean
  cancelTitle?: string | null
}

/** Asks for exactly one choice out of a list. */
export const SingleListSelect = <Row extends object>({
  isVisible,
  title,
  data,
  id,
  name,
  handleSubmit,
  closeModal,
  onCancel,
  hideCancel,
  cancelTitle,
}: SingleListSelectProps<Row>) => {
  // The choice outlives the dialog: it is still marked when the dialog shows again.
  const [chosenId, setChosenId] = useState<string>()
  const position = data.findIndex((row) => String(row[id]) === chosenId)
  const chosen = data[position]

  const cancel = () => {
    closeModal()
    onCancel?.()
  }
  const submit = () => {
    if (!chosen) return
    closeModal()
    handleSubmit(chosen, position)
  }
  // Without rows nothing can be chosen, and the dialog could never be closed.
  const canCancel = !hideCancel || !data.length

  return (
    <ChoiceDialog
      isVisible={isVisible}
      title={title}
      width="90%"
      options={data.map((row) => ({ label: String(row[name] ?? ""), value: String(row[id]) }))}
      chosen={chosen ? [String(chosen[id])] : []}
      onPress={setChosenId}
      onSubmit={submit}
      cancelButton={
        canCancel && (
          <Button
            kind="plain"
            text={hideCancel ? translate("common.close") : (cancelTitle ?? translate("common.transcend"))}
            color={color.danger}
            onPress={cancel}
          />
        )
      }
    />
  )
}
