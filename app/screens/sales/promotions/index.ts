export { PromotionList } from "./promotion-list"
export { PromotionPicker } from "./promotion-picker"
