export { ActivityMenu, type MenuEntry } from "./activity-menu"
