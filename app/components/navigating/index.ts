export { useNavigation } from "./use-navigation"
