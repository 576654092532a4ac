export { ProductInventoriesScreen } from "./product-inventories-screen"
