export { AllPromotionsList } from "./all-promotions-list"
export { PromotionList } from "./promotion-list"
export { PromotionPicker } from "./promotion-picker"
