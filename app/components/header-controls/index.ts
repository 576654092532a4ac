export {
  BackButton,
  HeaderAction,
  HeaderIconBtn,
  HomeButton,
  headerTitleStyle,
  MenuButton,
} from "./header-controls"
