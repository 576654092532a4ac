export { useNavigation } from "./use-navigation"
export { useToday } from "./use-today"
