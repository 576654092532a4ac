export { AssignedProductsMedia } from "./assigned-products-media"
