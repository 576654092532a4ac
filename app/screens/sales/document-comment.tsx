import { observer } from "mobx-react-lite"
import { type Ref, useImperativeHandle, useLayoutEffect, useState } from "react"
import { StyleSheet } from "react-native"
import { TextInput } from "../../components/text"
import { type TxKey, translate } from "../../i18n"
import { useStores } from "../../models"
import { color } from "../../theme"
import { useEffectEvent } from "../../utils/effect-event"

export type CommentHandle = {
  /** Stores the typed text, since a button can be pressed while the keyboard is open. */
  save(): Promise<void>
}

type DocumentCommentProps = { ref: Ref<CommentHandle>; placeholderTx: TxKey; maxLength?: number }

/** The comment on the present document. It is kept with the basket. */
export const DocumentComment = observer(function DocumentComment({
  ref,
  placeholderTx,
  maxLength,
}: DocumentCommentProps) {
  const { salesStore } = useStores()
  const [typed, setTyped] = useState<string>()
  const save = async () => {
    if (typed === undefined) return
    await salesStore.updateBasketComment(typed)
    setTyped((current) => (current === typed ? undefined : current))
  }
  useImperativeHandle(ref, () => ({ save }))
  // A field that is unmounted gets no blur event. A layout effect, so that the text is stored before the
  // screen's own clean-up.
  const leave = useEffectEvent(() => void save())
  useLayoutEffect(() => () => leave(), [])
  return (
    <TextInput
      aria-label={translate(placeholderTx)}
      placeholder={translate(placeholderTx)}
      placeholderTextColor={color.palette.grey_500}
      multiline
      maxLength={maxLength}
      autoCorrect={false}
      autoCapitalize="none"
      value={typed ?? salesStore.invoiceComment}
      onChangeText={setTyped}
      onBlur={() => void save()}
      style={styles.field}
    />
  )
})

const styles = StyleSheet.create({
  field: {
    minHeight: 88,
    padding: 12,
    borderRadius: 8,
    backgroundColor: color.greyBackground,
    fontSize: 15,
    lineHeight: 22,
    textAlignVertical: "top",
  },
})
