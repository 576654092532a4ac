import { useWindowDimensions } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"

/** The space above what the map shows, as a part of the window's height. */
const TOP_PADDING = 1 / 8
export const SEARCH_BAR_WIDTH = "90%"
export const SEARCH_CARD_HEIGHT = 50
export const CURRENT_VISIT_BTN = 44
export const DAY_BAR_HEIGHT = 48
export const CLIENT_CARD_HEIGHT = 132
/** The gap between the elements over the map. */
export const GAP = 10

const mapMargin = 130
const pinHeight = 40

/** The positions of the elements over the map, and the margins that they cover. */
export const useHomeLayout = () => {
  const { height } = useWindowDimensions()
  const { bottom } = useSafeAreaInsets()
  const searchTop = height * TOP_PADDING
  const cardBottom = Math.max(height * 0.08, DAY_BAR_HEIGHT + bottom + GAP)
  const free = {
    top: Math.max(mapMargin, searchTop + SEARCH_CARD_HEIGHT + GAP + CURRENT_VISIT_BTN + pinHeight),
    right: mapMargin,
    bottom: Math.max(mapMargin, cardBottom + CLIENT_CARD_HEIGHT + GAP),
    left: mapMargin,
  }
  return { searchTop, cardBottom, free }
}
