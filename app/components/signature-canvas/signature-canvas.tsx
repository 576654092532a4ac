import { useRef, useState } from "react"
import { StyleSheet, View } from "react-native"
import { translate } from "../../i18n"
import { color, typography } from "../../theme"
import { Button } from "../button"
import { FullWindow } from "../full-window"
import { Photo } from "../photo"
import { RoundButton } from "../round-button"
import { SignaturePad } from "./signature-pad"

type SignatureCanvasProps = {
  /** Receives the address of each saved drawing. */
  onSave: (signature: string) => void
  /** Called when an empty pad is saved: there is no signature any more. */
  handleOnClear?: () => void
  /** Called when the back key closes the pad. */
  handleOnClose?: () => void
  /** The signature to begin with. */
  signatureValue?: string
}

/** A button that opens a pad to sign on, and the last signature under it. */
export const SignatureCanvas = ({
  onSave,
  handleOnClear,
  handleOnClose,
  signatureValue = "",
}: SignatureCanvasProps) => {
  const [isOpen, setIsOpen] = useState(false)
  const [signature, setSignature] = useState(signatureValue)
  // Capturing the drawing takes a moment. The screen may have rendered again by then: call its latest
  // `onSave`.
  const save = useRef(onSave)
  save.current = onSave

  return (
    <View style={styles.field}>
      <Button
        tx="signature.sign"
        color={color.orangeColor}
        onPress={() => setIsOpen(true)}
        style={styles.button}
        textStyle={styles.buttonText}
      />
      {!!signature && (
        <View role="img" aria-label={translate("invoiceReturnScreen.signature")} style={styles.card}>
          <Photo address={signature} contentFit="fill" style={StyleSheet.absoluteFill} />
        </View>
      )}
      {isOpen && (
        <FullWindow
          onBack={() => {
            setIsOpen(false)
            handleOnClose?.()
          }}
        >
          <View style={styles.backdrop}>
            <View style={styles.panel}>
              <SignaturePad
                onSave={(drawn) => {
                  save.current(drawn)
                  setIsOpen(false)
                  setSignature(drawn)
                }}
                onEmpty={() => {
                  setSignature("")
                  handleOnClear?.()
                }}
              />
              <RoundButton
                type="FontAwesome"
                icon="close"
                label={translate("common.close")}
                onPress={() => setIsOpen(false)}
                style={styles.close}
              />
            </View>
          </View>
        </FullWindow>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  field: { width: "100%", gap: 16 },
  button: { width: "75%", alignSelf: "center" },
  buttonText: { fontFamily: typography.primary, fontSize: 14, color: color.light },
  card: {
    width: "100%",
    height: 100,
    borderRadius: 8,
    borderWidth: 1,
    borderColor: color.line,
    overflow: "hidden",
  },
  backdrop: { flex: 1, alignItems: "center", justifyContent: "center", backgroundColor: color.blackOverlay },
  panel: { width: "90%", height: "70%", backgroundColor: color.light },
  close: {
    position: "absolute",
    top: -24,
    end: -12,
    width: 48,
    height: 48,
    backgroundColor: color.orangeColor,
  },
})
