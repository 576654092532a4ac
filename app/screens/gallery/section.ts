import type { ComponentType } from "react"
import { isRTL } from "../../i18n"

/** One page of the gallery: a component, or some related ones, in their states. */
export type Section = { title: string; Demo: ComponentType }

/** The gallery's own texts aren't in `i18n`: they are only for developers. */
export const both = (english: string, arabic: string) => (isRTL() ? arabic : english)
