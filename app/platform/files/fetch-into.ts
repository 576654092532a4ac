import { type DownloadTaskOptions, File } from "expo-file-system"
import { webAddress } from "./web-address"

/** Downloads a file, also over a bad network: `File.downloadFileAsync` gives up after 10 s on Android. */
export const fetchInto = (file: File, address: string, onProgress?: DownloadTaskOptions["onProgress"]) =>
  // In a background session, an iPhone would wait for a network for days without reporting a failure.
  File.createDownloadTask(webAddress(address), file, {
    onProgress,
    sessionType: "foreground",
  }).downloadAsync()
