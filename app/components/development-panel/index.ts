export { DevelopmentPanel, DevelopmentPanelButton } from "./development-panel"
