export { BlockUiOverlay } from "./block-ui-overlay"
