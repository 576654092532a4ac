import { Asset } from "expo-asset"

/** The address under which a file of the bundle, given by its `require`, can be loaded. */
export const assetUri = (module: number): string => Asset.fromModule(module).uri

/** The same file as one on the phone itself, for what can't read out of the bundle. */
export const assetFile = async (module: number) => {
  const { localUri } = await Asset.fromModule(module).downloadAsync()
  if (!localUri) throw new Error("The bundle's file can't be written")
  return localUri
}
