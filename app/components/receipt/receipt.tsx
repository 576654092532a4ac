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
  /** Pictures of the paper, from its top to its end. What hasn't loaded after so long is missing on them. */
  capture(patienceMs?: number): Promise<readonly PictureFile[]>
  /** Whether a picture on the paper is still to come: it is on its way, or waits for the network. */
  isLoading(): boolean
}

/** In units of the layout, which are dots on the paper. */
const bandAbove = 80
/** A picture of a van's whole stock would be too tall for a phone. So many blocks make one. */
const blocksInPicture = 24

type Paper = { width: number; handle?: Ref<ReceiptHandle>; loading: Set<object>; failed: Set<object> }
const PaperContext = createContext<Paper>({ width: 0, loading: new Set(), failed: new Set() })

/** On the paper of small printers, 384 dots wide, four amounts have no room beside each other as on the usual one. */
export const useIsNarrow = () => useContext(PaperContext).width < 500

type ReceiptPaperProps = {
  ref: Ref<ReceiptHandle>
  /** The width of the paper, in dots. */
  width: number
  /** The layout to draw: a `Receipt` with its blocks. */
  children: ReactNode
}

/** Paper as it will come out of the printer. It is drawn to become pictures: those are shown, printed and shared. */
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

/** What a layout draws: its blocks, below each other. */
export const Receipt = ({ children }: { children: ReactNode }) => {
  const { width, handle, loading, failed } = useContext(PaperContext)
  const strips = useRef(new Map<number, View>())
  const blocks = Children.toArray(children)
  const count = Math.ceil(blocks.length / blocksInPicture)

  useImperativeHandle(handle, () => ({
    isLoading: () => loading.size + failed.size > 0,
    async capture(patienceMs = 10_000) {
      for (let waited = 0; loading.size > 0 && waited < patienceMs; waited += 50) await sleep(50)
      // What has just loaded shows in the next frame.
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

/** A picture on a receipt, which is waited for. */
export const ReceiptImage = ({ uri, style }: { uri: string; style: StyleProp<ImageStyle> }) => {
  const { loading, failed } = useContext(PaperContext)
  const { key, onError } = useReload(uri)
  // Another one for each try.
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
      // Android would fade it in, and the picture of the receipt be taken before it has its colours.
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
