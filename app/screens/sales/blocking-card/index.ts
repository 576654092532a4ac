export { BlockingCard } from "./blocking-card"
