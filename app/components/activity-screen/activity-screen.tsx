import { useNavigation } from "@react-navigation/native"
import type { ReactNode } from "react"
import { Keyboard, ScrollView, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { type TxKey, translate } from "../../i18n"
import { color } from "../../theme"
import { HeaderAction } from "../header-controls"
import { Loading, useLasting } from "../loading"
import { ScreenHeader } from "../screen-header"
import { useSending } from "../sending"

type ActivityScreenProps = {
  titleTx: TxKey
  /** Of the header's way back and its action. */
  tint?: string
  /** What the header's action says. Without it, there is none. */
  submitTx?: TxKey | null
  /** What the screen says while it submits. */
  submittingTx?: TxKey
  /** Answers whether all is safe: then the screen closes. Until it answers, nothing on the screen can be changed. */
  onSubmit: () => Promise<boolean>
  children: ReactNode
}

/** A screen on which something is put together and submitted with the header's action. */
export const ActivityScreen = ({
  titleTx,
  tint,
  submitTx = "common.submit",
  submittingTx,
  onSubmit,
  children,
}: ActivityScreenProps) => {
  const { bottom } = useSafeAreaInsets()
  const navigation = useNavigation()
  const { isSending, send } = useSending()
  // What takes a moment needs no spinner.
  const isLasting = useLasting(isSending)

  const submit = () => {
    Keyboard.dismiss()
    return send(async () => ((await onSubmit()) ? navigation.goBack : undefined))
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx={titleTx} tint={tint}>
        {submitTx && HeaderAction(() => void submit(), translate(submitTx), [styles.submit, { color: tint }])}
      </ScreenHeader>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        automaticallyAdjustKeyboardInsets
        pointerEvents={isSending ? "none" : "auto"}
        contentContainerStyle={[styles.content, { paddingBottom: bottom + 24 }]}
      >
        {children}
      </ScrollView>
      <Loading modalVisible={isLasting} translateKey={submittingTx} />
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  submit: { fontWeight: "bold" },
  content: { flexGrow: 1, gap: 16, padding: 16 },
})
