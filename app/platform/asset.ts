import { Asset } from "expo-asset"

/** The address under which a file of the bundle, given by its `require`, can be loaded. */
export const assetUri = (module: number): string => Asset.fromModule(module).uri

/** Copies the file out of the bundle, for code that can't read the bundle. Answers its address. */
export const assetFile = async (module: number) => {
  const { localUri } = await Asset.fromModule(module).downloadAsync()
  if (!localUri) throw new Error("The bundle's file can't be written")
  return localUri
}
