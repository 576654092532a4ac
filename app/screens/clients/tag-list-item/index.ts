export { TagListItem } from "./tag-list-item"
