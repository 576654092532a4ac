export { ShowMoreText } from "./show-more-text"
