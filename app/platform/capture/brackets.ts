const openers = "([{<«"

/**
 * The painter of pictures draws each bracket by itself, in the direction of its line. In a word of the other direction, as the
 * (VIP) of an Arabic name, it would be turned round. So each of those gets an element that tells its own direction, and
 * changes nothing else. Answers how to take them away again.
 */
export const directBrackets = (view: HTMLElement) => {
  const found = textsOf(view).map((text) => ({ text, content: text.data, signs: strayBrackets(text) }))
  const stray = found.filter(({ signs }) => signs.length > 0)
  const added = stray.flatMap(({ text, signs }) =>
    // From the end, where what is split off doesn't move the others.
    signs.reverse().flatMap(({ place, direction }) => {
      const rest = text.splitText(place + 1)
      const element = document.createElement("span")
      element.style.direction = direction
      element.append(text.splitText(place))
      rest.before(element)
      return [element, rest]
    }),
  )
  return () => {
    for (const node of added) node.remove()
    for (const { text, content } of stray) text.data = content
  }
}

const textsOf = (view: HTMLElement) => {
  const walker = document.createTreeWalker(view, NodeFilter.SHOW_TEXT)
  const texts: Text[] = []
  while (walker.nextNode()) texts.push(walker.currentNode as Text)
  return texts
}

/** The brackets that don't stand in the direction of their line: those look at what they enclose from its other side. */
const strayBrackets = (text: Text) => {
  const line = text.parentElement && getComputedStyle(text.parentElement).direction
  return [...text.data.matchAll(/[()[\]{}<>«»]/g)].flatMap(({ 0: sign, index: place }) => {
    const [first, second] = openers.includes(sign) ? [place, place + 1] : [place - 1, place]
    if (first < 0 || second >= text.length) return []
    const direction = leftOf(text, first) < leftOf(text, second) ? "ltr" : "rtl"
    return direction === line ? [] : [{ place, direction }]
  })
}

const leftOf = (text: Text, place: number) => {
  const range = document.createRange()
  range.setStart(text, place)
  range.setEnd(text, place + 1)
  return range.getBoundingClientRect().left
}
