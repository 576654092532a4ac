export { ActionSheet } from "./action-sheet"
