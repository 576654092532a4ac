export { MainActiviteCard } from "./main-activite-card"
