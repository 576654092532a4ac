import { createContext, useContext } from "react"
import type { RootStore } from "./root-store"

// Outside the provider there are no stores.
const RootStoreContext = createContext({} as RootStore)

export const RootStoreProvider = RootStoreContext.Provider

/** The stores, for screens and components. */
export const useStores = () => useContext(RootStoreContext)
