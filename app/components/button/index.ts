export { Button } from "./button"
