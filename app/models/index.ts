export { createEnvironment, Environment } from "./environment"
export { type RootStore, RootStoreModel } from "./root-store/root-store"
export { setupRootStore, startStores } from "./root-store/setup-root-store"
export { RootStoreProvider, useStores } from "./root-store/use-stores"
