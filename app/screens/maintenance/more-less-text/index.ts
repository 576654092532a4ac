export { MoreLessText } from "./more-less-text"
