export { MultiSelectTagsScreen, MultiSelectTagsScreenComp } from "./multi-select-tags-screen"
