/*
 * Shows a canvas to sign on, with buttons to clear and to save it. Saving an empty canvas calls
 * `onEmpty`; otherwise the canvas is captured as a JPEG, the file is kept, and `onSave` receives
 * the result. Clearing tells the caller nothing until "Save" is pressed.
 */
import { useRef } from "react"
import { StyleSheet, useWindowDimensions, View } from "react-native"
import { type TxKey, translate } from "../../i18n"
import { captureJpeg } from "../../platform/capture"
import { color, shadows, typography } from "../../theme"
import { keepFile } from "../../utils/kept-files"
import { useLoading } from "../loading"
import { Pressable } from "../pressable"
import { type Brush, Sketch, type SketchHandle } from "../sketch"
import { Text } from "../text"

type SignaturePadProps = {
  onSave: (signature: string) => void
  /** Called when "Save" is pressed with nothing drawn. */
  onEmpty: () => void
}

const pen: Brush = { color: color.dark, thickness: 3, opacity: 1 }

export const SignaturePad = ({ onSave, onEmpty }: SignaturePadProps) => {
  const sketch = useRef<SketchHandle>(null)
  // The view that is captured. It holds the sketch and a light background, but not the footer. The
  // sketch is transparent and a JPEG can't be, so the background has to lie inside this view.
  const canvas = useRef<View>(null)
  // A ref, because only `save` needs the size: a new layout causes no rendering, and `save` reads
  // the latest one.
  const size = useRef({ width: 0, height: 0 })
  const { isLoading: isSaving, load } = useLoading()
  const window = useWindowDimensions()

  const save = async () => {
    // Leaves before `load`, so an empty pad is neither captured nor shown as saving.
    if (sketch.current?.isEmpty()) return onEmpty()
    await load(async () => {
      // Twice the resolution of the screen's points: sharp enough to print, small enough for a slow network.
      const { width, height } = size.current
      // Whole pixels: a canvas of 300.25 by 180.5 points gives a picture of 601 by 361.
      const picture = { width: Math.round(width * 2), height: Math.round(height * 2) }
      // The order matters: `onSave` runs only when both the capture and the keeping have
      // succeeded, so the caller never receives the address of a failed picture.
      onSave(await keepFile(await captureJpeg(canvas, { size: picture })))
    })
  }

  // Above 1024 points both extra styles apply, and the later one replaces the tablet's margin. A
  // width of exactly 1024 still gets the tablet's frame.
  return (
    <View
      style={[
        styles.frame,
        window.width >= 768 && styles.frameOnTablet,
        window.width > 1024 && styles.frameOnDesk,
      ]}
    >
      <View
        ref={canvas}
        collapsable={false}
        onLayout={({ nativeEvent }) => {
          size.current = nativeEvent.layout
        }}
        style={styles.canvas}
      >
        <Sketch ref={sketch} brush={pen} label={translate("signature.sign")} />
      </View>
      <View style={styles.footer}>
        <PadButton tx="common.clear" onPress={() => sketch.current?.clear()} />
        <Text tx="signature.sign" numberOfLines={1} style={styles.description} />
        <PadButton tx="common.save" disabled={isSaving} onPress={save} />
      </View>
    </View>
  )
}

type PadButtonProps = { tx: TxKey; disabled?: boolean; onPress: () => void }

const PadButton = ({ tx, disabled, onPress }: PadButtonProps) => (
  <Pressable
    role="button"
    disabled={disabled}
    hitSlop={10}
    onPress={onPress}
    style={({ pressed }) => [styles.button, (pressed || disabled) && styles.faint]}
  >
    <Text tx={tx} style={styles.buttonText} />
  </Pressable>
)

const styles = StyleSheet.create({
  frame: {
    flex: 1,
    minWidth: 250,
    minHeight: 140,
    padding: 20,
    borderWidth: 1,
    borderColor: "#e8e8e8",
    backgroundColor: color.light,
    boxShadow: shadows.card,
  },
  frameOnTablet: { margin: "10%" },
  frameOnDesk: { flex: 0, width: 700, height: 400, margin: "auto" },
  canvas: {
    flex: 1,
    margin: 8,
    borderWidth: 2,
    borderRadius: 4,
    borderColor: color.gray,
    backgroundColor: color.light,
    overflow: "hidden",
  },
  footer: { height: 40, flexDirection: "row", alignItems: "center", gap: 8 },
  description: {
    flexGrow: 1,
    flexShrink: 0,
    fontSize: 14,
    color: color.palette.grey_500,
    textAlign: "center",
  },
  button: {
    width: 100,
    // On a small phone, the buttons shrink, not the description.
    flexShrink: 1,
    height: 30,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: color.orangeColor,
  },
  buttonText: { fontFamily: typography.bold, fontSize: 16, lineHeight: 24, color: color.light },
  faint: { opacity: 0.5 },
})
