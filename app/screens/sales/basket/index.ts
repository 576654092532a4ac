export { Basket } from "./basket"
