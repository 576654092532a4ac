import { type DownloadTaskOptions, File } from "expo-file-system"
import { webAddress } from "./web-address"

/** Fetches a file over a network that may fall silent: `File.downloadFileAsync` gives up after 10 s on Android. */
export const fetchInto = (file: File, address: string, onProgress?: DownloadTaskOptions["onProgress"]) =>
  // An iPhone's background transfers would wait for a network for days, and nobody would be told.
  File.createDownloadTask(webAddress(address), file, {
    onProgress,
    sessionType: "foreground",
  }).downloadAsync()
