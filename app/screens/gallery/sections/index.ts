import type { Section } from "../section"
import { captureSections } from "./capture"
import { cardSections } from "./cards"
import { chartSections } from "./charts"
import { choiceSections } from "./choices"
import { feedbackSections } from "./feedback"
import { fieldSections } from "./fields"
import { inputSections } from "./inputs"
import { maintenanceSections } from "./maintenance"
import { mapSections } from "./map"
import { printingSections } from "./printing"
import { surroundingSections } from "./surroundings"
import { textSections } from "./texts"
import { themeSections } from "./theme"

/** To show a new component, add a row to one of these tables. */
export const sections: Section[] = [
  ...themeSections,
  ...textSections,
  ...feedbackSections,
  ...inputSections,
  ...fieldSections,
  ...choiceSections,
  ...cardSections,
  ...chartSections,
  ...captureSections,
  ...maintenanceSections,
  ...mapSections,
  ...printingSections,
  ...surroundingSections,
]
