export { Icon, type IconType, iconFonts, iconLabel } from "./icon"
