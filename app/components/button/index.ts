export { Button, inkOn } from "./button"
