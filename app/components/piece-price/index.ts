export { PiecePrice } from "./piece-price"
