import { type IAnyModelType, type Instance, types } from "mobx-state-tree"
import type { Environment } from "../environment"
import * as childStores from "./child-stores"

/** All state of the application. Each concern has its own child store; the root only holds them together. */
export type RootStore = { readonly [Key in keyof typeof childStores]: Instance<(typeof childStores)[Key]> }

export const RootStoreModel = types.model(
  "RootStore",
  Object.fromEntries(
    Object.entries<IAnyModelType>(childStores).map(([key, model]) => [key, types.optional(model, {})]),
  ),
)

export const createRootStore = (environment: Environment, snapshot = {}) =>
  RootStoreModel.create(snapshot, environment) as unknown as RootStore // Made from the same table as its type.
