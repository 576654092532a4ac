export { GridListView } from "./grid-list-view"
