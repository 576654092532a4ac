export { DevelopmentPanel, DevelopmentPanelButton as default } from "./development-panel"
