import type { AlertButton, AlertOptions } from "../../../platform/alert/types"
import { Day, prepare } from "./history"

// The failures are intended, and would fill the console.
jest.mock("../../../platform/crash-reporter", () => ({ reportError: () => {} }))

jest.mock("../../../platform/files", () => require("./files"))

jest.mock("../../../platform/restart", () => ({ restartApp: () => require("./phone").restart.app() }))

jest.mock("../../../platform/alert", () => ({
  showAlert: (_title: string, _message: string, buttons: AlertButton[], { onDismiss }: AlertOptions) =>
    require("./phone").representative.isAsked([...buttons.map(({ onPress }) => onPress), onDismiss]),
}))

/** A few here; "npm run prove-queue" asks for as many as you like. */
const [first = 1, count = 60] = (process.env.QUEUE_HISTORIES ?? "").split("+").filter(Boolean).map(Number)

beforeAll(prepare)

test(`in ${count} histories no write is lost and none sent twice`, async () => {
  for (let seed = first; seed < first + count; seed++) {
    const mistakes = await new Day(seed).live()
    if (mistakes.length) {
      throw new Error(`npm run prove-queue -- --seed ${seed} --histories 1\n\n${mistakes.join("\n")}`)
    }
  }
}, 3_600_000)
