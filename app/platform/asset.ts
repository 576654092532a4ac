import { Asset } from "expo-asset"

/** The address under which a file of the bundle, given by its `require`, can be loaded. */
export const assetUri = (module: number): string => Asset.fromModule(module).uri
