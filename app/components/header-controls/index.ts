export { BackButton, HeaderAction, HeaderIconBtn, headerTitleStyle, MenuButton } from "./header-controls"
