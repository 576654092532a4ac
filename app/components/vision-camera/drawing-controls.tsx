import { type RefObject, useState } from "react"
import { StyleSheet, View } from "react-native"
import Animated, { FadeIn, FadeOut } from "react-native-reanimated"
import { translate } from "../../i18n"
import { color } from "../../theme"
import { Pressable } from "../pressable"
import { RoundButton } from "../round-button"
import type { Brush, SketchHandle } from "../sketch"
import { Slider } from "../slider"
import { Text } from "../text"
import { SAFE_AREA_PADDING } from "./constants"

const hues = Array.from({ length: 12 }, (_, index) => (98 + index * 30) % 360)
const palette = [
  // A new drawing starts with the first colour.
  hues.map((hue, index) => (index ? `hsl(${hue}, 48%, 31%)` : "#457429")),
  hues.map((hue) => `hsl(${hue}, 70%, 42%)`),
  hues.map((hue) => `hsl(${hue}, 90%, 53%)`),
  hues.map((hue) => `hsl(${hue}, 90%, 75%)`),
  hues.map((_, index) => `hsl(0, 0%, ${Math.round((index * 100) / 11)}%)`),
]

type DrawingControlsProps = {
  sketch: RefObject<SketchHandle | null>
  brush: Brush
  onChange: (brush: Brush) => void
}

/** The settings of the brush, and the buttons to undo and to clear. */
export const DrawingControls = ({ sketch, brush, onChange }: DrawingControlsProps) => {
  const [isPanelShown, setIsPanelShown] = useState(false)
  const { thickness, opacity, isEraser } = brush
  return (
    <View style={styles.place}>
      {isPanelShown && (
        <Animated.View entering={FadeIn.duration(200)} exiting={FadeOut.duration(200)} style={styles.panel}>
          <View style={styles.palette}>
            {palette.map((row, index) => (
              <View key={index} style={styles.row}>
                {row.map((shade) => (
                  <Pressable
                    key={shade}
                    role="radio"
                    aria-label={shade}
                    aria-checked={shade === brush.color}
                    onPress={() => onChange({ ...brush, color: shade })}
                    style={[
                      styles.shade,
                      { backgroundColor: shade },
                      shade === brush.color && styles.chosenShade,
                    ]}
                  />
                ))}
              </View>
            ))}
          </View>
          <Text tx="camera.thickness" style={styles.label} />
          <Slider
            label={translate("camera.thickness")}
            value={thickness}
            minimumValue={5}
            maximumValue={35}
            step={1}
            onValueChange={(value) => onChange({ ...brush, thickness: value })}
          />
          <Text tx="camera.opacity" style={styles.label} />
          <Slider
            label={translate("camera.opacity")}
            value={opacity}
            minimumValue={0}
            maximumValue={1}
            step={0.1}
            onValueChange={(value) => onChange({ ...brush, opacity: value })}
          />
        </Animated.View>
      )}
      <View style={styles.bar}>
        <RoundButton
          type="MaterialCommunityIcons"
          icon="trash-can-outline"
          label={translate("common.clear")}
          onPress={() => sketch.current?.clear()}
        />
        <RoundButton
          type="MaterialCommunityIcons"
          icon="undo"
          label={translate("camera.undo")}
          onPress={() => sketch.current?.undo()}
        />
        <View style={styles.preview}>
          <View
            style={{ height: thickness, borderRadius: thickness, opacity, backgroundColor: brush.color }}
          />
        </View>
        <RoundButton
          type="MaterialCommunityIcons"
          icon={isEraser ? "eraser" : "brush"}
          label={translate(isEraser ? "camera.eraser" : "camera.brush")}
          onPress={() => onChange({ ...brush, isEraser: !isEraser })}
        />
        <RoundButton
          type="MaterialCommunityIcons"
          icon="palette"
          label={translate("camera.brushSettings")}
          onPress={() => setIsPanelShown(!isPanelShown)}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  place: {
    position: "absolute",
    bottom: SAFE_AREA_PADDING.paddingBottom + 10,
    start: 0,
    end: 0,
    pointerEvents: "box-none",
  },
  panel: {
    position: "absolute",
    bottom: 150,
    start: 0,
    end: 0,
    paddingVertical: 12,
    // Keeps the sliders away from the window's edge, where a swipe is the system's back gesture.
    paddingHorizontal: 36,
    backgroundColor: color.light,
  },
  palette: { borderRadius: 8, overflow: "hidden" },
  row: { flexDirection: "row" },
  shade: { flex: 1, height: 40 },
  chosenShade: { borderWidth: 3, borderColor: color.light, outlineWidth: 1, outlineColor: color.dark },
  label: { fontSize: 13, color: color.palette.grey_600, marginTop: 10, marginHorizontal: 14 },
  bar: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 8,
    marginHorizontal: 10,
  },
  preview: {
    flex: 1,
    height: 40,
    justifyContent: "center",
    paddingHorizontal: 12,
    borderRadius: 20,
    backgroundColor: "rgba(255, 255, 255, 0.8)",
  },
})
