export { Swiper } from "./swiper"
