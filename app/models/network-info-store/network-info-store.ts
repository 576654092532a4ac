import { flow, toGenerator, types } from "mobx-state-tree"
import { reportError } from "../../platform/crash-reporter"
import { watchReachability } from "../../platform/reachability"
import { storage } from "../../platform/storage"
import { ApiTransport } from "../../services/api/transport/api-transport"
import { patienceMs, withinTime } from "../../utils/time-limit"
import { setters } from "../extensions/setters"
import { withEnvironment } from "../extensions/with-environment"

const storageKey = "wasOffline"
/** How far the phone's clock may be from the back office's, when work has to be done online. */
const allowedDifferenceMs = 100_000

export const NetworkInfoStoreModel = types
  .model("NetworkInfoStore", {
    /** Nothing is known yet when the application starts: it counts as online. */
    isConnected: true,
    /** Whether the phone was offline since its clock was last compared with the back office's. */
    wasOffline: false,
  })
  .extend(withEnvironment)
  .actions((self) => setters(self, { updateIsConnected: "isConnected", updateWasOffline: "wasOffline" }))
  .actions((self) => ({
    async afterCreate() {
      const stored = await storage.read(storageKey).catch(() => null)
      if (stored === "Yes") self.updateWasOffline(true)
    },
    async setIsConnected(isConnected: boolean) {
      self.updateIsConnected(isConnected)
      if (isConnected) return
      self.updateWasOffline(true)
      await storage.write(storageKey, "Yes")
    },
    getServerTime: () => self.environment.api.getServerTime(),
  }))
  .actions((self) => ({
    /** Whether the phone's clock agrees with the back office's. */
    checkServerTime: flow(function* () {
      const { time } = yield* toGenerator(self.getServerTime())
      const agrees = Math.abs(time - Date.now()) < allowedDifferenceMs
      if (agrees) {
        yield storage.write(storageKey, "No")
        self.wasOffline = false
      }
      return agrees
    }),
  }))
  .actions((self) => {
    let latest: boolean | undefined
    let replays: Promise<unknown> | undefined
    const switchTo = (isReachable: boolean) => {
      self
        .setIsConnected(isReachable)
        .catch((error) => reportError("keeping that the phone was offline", error))
      ApiTransport.setIsConnected(isReachable)
    }
    return {
      /**
       * Back online, the waiting requests are sent first; until then, screens and new writes behave as offline. After
       * days without network there can be hundreds, so this waits only a limited time for them. The network can change
       * meanwhile: the latest report counts.
       */
      async changeReachability(isReachable: boolean) {
        latest = isReachable
        if (isReachable && !self.isConnected) {
          // A replay that is already running answers at once, and starts over at its end: wait for both.
          const current = Promise.allSettled([
            replays,
            self.rootStore.synchronizationStore.syncUnsycedRequests(),
          ])
          replays = current
          await withinTime(patienceMs, "The rest goes out meanwhile", () => current).catch(() => {})
        }
        if (latest === isReachable) switchTo(isReachable)
      },
    }
  })
  .actions((self) => ({
    /** Follows the network until the returned function is called. */
    watchNetwork: () => watchReachability(self.changeReachability),
  }))
