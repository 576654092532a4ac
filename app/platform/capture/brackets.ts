const openers = "([{<«"

/**
 * The capture library draws each bracket in the direction of its line. In a word of the other direction, such
 * as "(VIP)" in an Arabic name, it would be mirrored. So each of these gets an element with its own
 * direction. Answers a function that removes them again.
 */
export const directBrackets = (view: HTMLElement) => {
  const found = textsOf(view).map((text) => ({ text, content: text.data, signs: strayBrackets(text) }))
  const stray = found.filter(({ signs }) => signs.length > 0)
  const added = stray.flatMap(({ text, signs }) =>
    // From the end, so that a split doesn't move the places of the others.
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

/** The brackets whose text runs against their line: the text that they enclose is on the other side. */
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
