export { MslCategoriesScreen } from "./msl-categories-screen"
