export { ProductPickerScreen } from "./product-picker-screen"
export { ProductSelectionScreen } from "./product-selection-screen"
