import { development } from "../development"
import { camera } from "./camera"
import type { Permission, PermissionAnswer, Permissions } from "./types"

type Answers = { bluetooth: PermissionAnswer; storage: PermissionAnswer }
// A browser needs neither: its stand-ins for printers and shared storage work without permission.
const answers: Answers = { bluetooth: "granted", storage: "granted" }

development.event<Partial<Answers>>(
  "permissions",
  {
    "Storage refused": { storage: "never_ask_again" },
    "Bluetooth refused": { bluetooth: "denied" },
    Granted: { bluetooth: "granted", storage: "granted" },
  },
  (changed) => Object.assign(answers, changed),
)

const answered = (name: keyof Answers): Permission => ({
  isGranted: async () => answers[name] === "granted",
  ask: async () => answers[name],
})

export const permissions: Permissions = {
  camera,
  bluetooth: answered("bluetooth"),
  storage: answered("storage"),
}
