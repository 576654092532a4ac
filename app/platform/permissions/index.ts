import { camera } from "./camera"
import type { Permission, Permissions } from "./types"

// iOS asks by itself when the service is first used.
const granted: Permission = { isGranted: async () => true, ask: async () => "granted" }

export const permissions: Permissions = { camera, bluetooth: granted, storage: granted }
