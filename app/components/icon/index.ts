export { fileGlyphs } from "./file-glyphs"
export { Icon, type IconType, iconFonts, iconLabel } from "./icon"
