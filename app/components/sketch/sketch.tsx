import { memo, type ReactNode, type Ref, useId, useImperativeHandle, useMemo, useRef, useState } from "react"
import { StyleSheet, View } from "react-native"
import { Gesture, GestureDetector } from "react-native-gesture-handler"
import Svg, { G, Mask, Path, Rect } from "react-native-svg"

export type Brush = {
  color: string
  thickness: number
  /** 0 to 1. */
  opacity: number
  isEraser?: boolean
}
type Stroke = Brush & { path: string }

export type SketchHandle = {
  undo(): void
  clear(): void
  isEmpty(): boolean
}

type SketchProps = {
  ref?: Ref<SketchHandle>
  /** What the next stroke is drawn with. */
  brush: Brush
  /** What a screen reader calls the canvas. */
  label?: string
}

/** A transparent canvas over the whole of its parent, to be drawn on with a finger. */
export const Sketch = ({ ref, brush, label }: SketchProps) => {
  const [strokes, setStrokes] = useState<readonly Stroke[]>([])
  const latest = useRef({ brush, strokes })
  latest.current = { brush, strokes }

  useImperativeHandle(
    ref,
    () => ({
      undo: () => setStrokes((drawn) => drawn.slice(0, -1)),
      clear: () => setStrokes([]),
      isEmpty: () => latest.current.strokes.length === 0,
    }),
    [],
  )

  // Made once: a new gesture for each point would cost more than drawing it.
  const drawing = useMemo(() => {
    // An object is shared by all callbacks of a gesture. Of a plain variable, each would have its own copy.
    const last = { x: 0, y: 0 }
    const at = (...places: number[]) => places.map((place) => place.toFixed(1)).join(" ")
    const extend = (piece: string) =>
      setStrokes((drawn) => {
        const stroke = drawn.at(-1)
        return stroke ? [...drawn.slice(0, -1), { ...stroke, path: stroke.path + piece }] : drawn
      })
    return Gesture.Pan()
      .runOnJS(true)
      .minDistance(0)
      .maxPointers(1)
      .onBegin(({ x, y }) => {
        Object.assign(last, { x, y })
        // A tap leaves a dot, which needs some length to show.
        setStrokes((drawn) => [...drawn, { ...latest.current.brush, path: `M${at(x, y)}l0 0.1` }])
      })
      .onUpdate(({ x, y }) => {
        // A curve through the middle between two positions of the finger, so that a fast stroke has no
        // corners.
        extend(`Q${at(last.x, last.y, (last.x + x) / 2, (last.y + y) / 2)}`)
        Object.assign(last, { x, y })
      })
      .onEnd(() => extend(`L${at(last.x, last.y)}`))
  }, [])

  return (
    <GestureDetector gesture={drawing}>
      <View role="img" aria-label={label} collapsable={false} style={StyleSheet.absoluteFill}>
        <View style={styles.drawing}>
          <Svg width="100%" height="100%">
            <Strokes strokes={strokes} />
          </Svg>
        </View>
      </View>
    </GestureDetector>
  )
}

const Strokes = ({ strokes }: { strokes: readonly Stroke[] }) => {
  const id = useId().replace(/\W/g, "")
  // An eraser takes away what was drawn before it, and nothing that comes after.
  return runsOf(strokes).reduce<ReactNode>((drawnBefore, run, index) => {
    const lines = run.map((stroke, place) => <Line key={place} {...stroke} />)
    if (!run[0]?.isEraser) {
      return (
        <>
          {drawnBefore}
          {lines}
        </>
      )
    }
    return (
      <>
        <Mask id={`${id}-${index}`} maskUnits="userSpaceOnUse" x="0" y="0" width="100%" height="100%">
          <Rect width="100%" height="100%" fill="white" />
          {lines}
        </Mask>
        <G mask={`url(#${id}-${index})`}>{drawnBefore}</G>
      </>
    )
  }, null)
}

/** The strokes in their order, grouped into runs of the pen and of the eraser. */
const runsOf = (strokes: readonly Stroke[]) => {
  const runs: Stroke[][] = []
  for (const stroke of strokes) {
    const run = runs.at(-1)
    if (run && !run[0]?.isEraser === !stroke.isEraser) run.push(stroke)
    else runs.push([stroke])
  }
  return runs
}

const Line = memo(function Line({ path, color, thickness, opacity, isEraser }: Stroke) {
  return (
    <Path
      d={path}
      fill="none"
      stroke={isEraser ? "black" : color}
      strokeOpacity={isEraser ? 1 : opacity}
      strokeWidth={thickness}
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  )
})

const styles = StyleSheet.create({ drawing: { ...StyleSheet.absoluteFill, pointerEvents: "none" } })
