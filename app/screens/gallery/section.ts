import type { ComponentType } from "react"
import { isRTL } from "../../i18n"

/** One page of the gallery: a component, or a few that belong together, in their states. */
export type Section = { title: string; Demo: ComponentType }

/** The gallery's own texts are for developers: both languages stand side by side here. */
export const both = (english: string, arabic: string) => (isRTL() ? arabic : english)
