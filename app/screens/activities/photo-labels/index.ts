export { PhotoLabels } from "./photo-labels"
export { TagsListUi } from "./tags-list-ui"
