import { DevelopmentPanel } from "../../../components/development-panel"
import type { Section } from "../section"

// Each of these modules adds its events to the development panel.
import "../../../platform/clock-settings"
import "../../../platform/location"
import "../../../platform/permissions"
import "../../../platform/push"
import "../../../platform/support-chat"

export const surroundingSections: Section[] = [{ title: "Phone's surroundings", Demo: DevelopmentPanel }]
