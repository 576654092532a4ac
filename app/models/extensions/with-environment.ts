import { getEnv, getRoot, type IStateTreeNode } from "mobx-state-tree"
import type { Environment } from "../environment"
import type { RootStore } from "../root-store/root-store"

/**
 * The type of a flow that uses other stores: `flow(function* (): Flow<number> { … })`. The types of the stores depend
 * on each other, so whatever reads `rootStore` and is read by others must declare its result: a flow with this type, a
 * view with its own.
 */
export type Flow<Result = void> = Generator<PromiseLike<unknown>, Result, never>

/** Gives a store the back office (`environment.api`) and all other stores (`rootStore`). */
export const withEnvironment = (self: IStateTreeNode) => ({
  views: {
    get environment() {
      return getEnv<Environment>(self)
    },
    get rootStore(): RootStore {
      return getRoot(self) as RootStore // All stores are in one tree.
    },
  },
})
