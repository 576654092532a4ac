import { useEffect, useRef } from "react"
import type { Text as PlatformText } from "react-native"
import { Text } from "../../../components/text"
import { useEffectEvent } from "../../../utils/effect-event"
import type { TextWithLinesProps } from "./types"

// A browser doesn't report lines: each character that is lower than the previous one begins a new line.
const linesOf = (text: Node, most: number) => {
  const starts: number[] = []
  const range = document.createRange()
  let top = Number.NEGATIVE_INFINITY
  const characters = text.textContent ?? ""
  for (let at = 0; at < characters.length && starts.length <= most; at++) {
    range.setStart(text, at)
    range.setEnd(text, at + 1)
    const box = range.getBoundingClientRect()
    if (box.height && box.top - top > box.height / 3) {
      starts.push(at)
      top = box.top
    }
  }
  return starts.slice(0, most).map((start, line) => characters.slice(start, starts[line + 1]))
}

export const TextWithLines = ({ onLines, ...rest }: TextWithLinesProps) => {
  const element = useRef<PlatformText>(null)
  const measure = useEffectEvent(() => {
    // In a browser, the reference is the DOM element.
    const text = (element.current as unknown as HTMLElement).firstChild
    if (text) onLines(linesOf(text, rest.numberOfLines ?? Number.POSITIVE_INFINITY))
  })
  useEffect(() => measure(), [])
  return <Text {...rest} ref={element} />
}
