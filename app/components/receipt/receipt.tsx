import {
  Children,
  createContext,
  type ReactNode,
  type Ref,
  useContext,
  useEffect,
  useImperativeHandle,
  useMemo,
  useRef,
} from "react"
import { Image, type ImageStyle, type StyleProp, StyleSheet, View } from "react-native"
import { captureJpeg } from "../../platform/capture"
import type { PictureFile } from "../../platform/pdf/types"
import { color } from "../../theme"
import { sleep } from "../../utils/device"
import { useReload } from "../photo"

export type ReceiptHandle = {
  /**
   * Captures the paper as pictures, from top to bottom. Images that haven't loaded after `patienceMs` are
   * missing.
   */
  capture(patienceMs?: number): Promise<readonly PictureFile[]>
  /** Whether an image on the paper is still loading, or failed and waits for the network. */
  isLoading(): boolean
}

/** The margin at the top of the paper, in dots. */
const bandAbove = 80
/**
 * How many blocks make one picture. A single picture of a van's whole stock would be too tall for a phone.
 */
const blocksInPicture = 24

type Paper = { width: number; handle?: Ref<ReceiptHandle>; loading: Set<object>; failed: Set<object> }
const PaperContext = createContext<Paper>({ width: 0, loading: new Set(), failed: new Set() })

/**
 * Whether the paper is that of a small printer, 384 dots wide: four amounts don't fit side by side as usual.
 */
export const useIsNarrow = () => useContext(PaperContext).width < 500

type ReceiptPaperProps = {
  ref: Ref<ReceiptHandle>
  /** The width of the paper, in dots. */
  width: number
  /** The layout to draw: a `Receipt` with its blocks. */
  children: ReactNode
}

/**
 * The paper as the printer will print it. It is captured as pictures, which are shown, printed and shared.
 */
export const ReceiptPaper = ({ ref: handle, width, children }: ReceiptPaperProps) => {
  const paper = useMemo(
    () => ({ width, handle, loading: new Set<object>(), failed: new Set<object>() }),
    [width, handle],
  )
  return (
    <PaperContext value={paper}>
      <View style={{ width }}>{children}</View>
    </PaperContext>
  )
}

/** The blocks of a layout, below each other. */
export const Receipt = ({ children }: { children: ReactNode }) => {
  const { width, handle, loading, failed } = useContext(PaperContext)
  const strips = useRef(new Map<number, View>())
  const blocks = Children.toArray(children)
  const count = Math.ceil(blocks.length / blocksInPicture)

  useImperativeHandle(handle, () => ({
    isLoading: () => loading.size + failed.size > 0,
    async capture(patienceMs = 10_000) {
      for (let waited = 0; loading.size > 0 && waited < patienceMs; waited += 50) await sleep(50)
      // Images that have just loaded are drawn in the next frame.
      await nextFrame()
      const pictures: PictureFile[] = []
      for (const [, view] of [...strips.current].sort(([one], [other]) => one - other)) {
        const size = { width, height: Math.round(await heightOf(view)) }
        const address = await captureJpeg({ current: view }, { quality: 1, size, name: "receipt" })
        pictures.push({ address, ...size })
      }
      return pictures
    },
  }))

  return Array.from({ length: count }, (_, index) => (
    <View
      key={index}
      collapsable={false}
      ref={(view) => {
        if (!view) return
        strips.current.set(index, view)
        return () => void strips.current.delete(index)
      }}
      style={[styles.paper, index === 0 && styles.top]}
    >
      {blocks.slice(index * blocksInPicture, (index + 1) * blocksInPicture)}
    </View>
  ))
}

const heightOf = (view: View) =>
  new Promise<number>((resolve) => view.measure((_x, _y, _width, height) => resolve(height)))
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))

/** An image on a receipt. `capture` waits for it. */
export const ReceiptImage = ({ uri, style }: { uri: string; style: StyleProp<ImageStyle> }) => {
  const { loading, failed } = useContext(PaperContext)
  const { key, onError } = useReload(uri)
  // A new object for each attempt to load the image.
  const mark = useMemo(() => ({ key }), [key])
  useEffect(() => {
    loading.add(mark)
    return () => {
      loading.delete(mark)
      failed.delete(mark)
    }
  }, [loading, failed, mark])
  return (
    <Image
      key={key}
      source={{ uri }}
      resizeMode="contain"
      // Otherwise Android would fade the image in, and the receipt could be captured before it is fully
      // visible.
      fadeDuration={0}
      onError={() => {
        failed.add(mark)
        onError()
      }}
      onLoadEnd={() => loading.delete(mark)}
      style={style}
    />
  )
}

const styles = StyleSheet.create({
  paper: { backgroundColor: color.light },
  top: { paddingTop: bandAbove },
})
