export { MultiSelectItem } from "./multi-select-item"
export { MultiSelectModal } from "./multi-select-modal"
export { MultiSelectPopup } from "./multi-select-popup"
