import { initialWindowMetrics } from "react-native-safe-area-context"

/** The space below each button at the side. */
export const CONTENT_SPACING = 15

const { left, top, right, bottom } = initialWindowMetrics?.insets ?? { left: 0, top: 0, right: 0, bottom: 0 }

/** Keeps the controls away from the edges and from what the phone itself shows there. */
export const SAFE_AREA_PADDING = {
  paddingLeft: left + CONTENT_SPACING,
  paddingTop: top + CONTENT_SPACING,
  paddingRight: right + CONTENT_SPACING,
  paddingBottom: bottom + CONTENT_SPACING,
}

/** Some phones offer more, but the picture is too blurred then. */
export const MAX_ZOOM_FACTOR = 20
