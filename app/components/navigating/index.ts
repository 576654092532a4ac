export { useBackKey } from "./use-back-key"
export { useNavigation } from "./use-navigation"
export { useToday } from "./use-today"
