export { ProductActionSheet } from "./product-action-sheet"
