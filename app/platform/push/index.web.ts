import { development } from "../development"
import type { Push, PushData } from "./types"

const listeners = new Set<(data: PushData) => void>()

development.event<PushData>(
  "push",
  {
    "Work order": { document_type: "workorder", document_id: "" },
    "Work request": { document_type: "workorder-request", document_id: "" },
  },
  (data) => {
    for (const listener of listeners) listener(data)
  },
)

/** A browser gets no push notifications: in development, taps are triggered by hand. */
export const push: Push = {
  start: () => {},
  onOpened(listener) {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
  signIn: (accountId) => development.note("push account", accountId),
  signOut: () => development.note("push account", null),
}
