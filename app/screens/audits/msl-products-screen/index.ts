export { MslProductsScreen } from "./msl-products-screen"
