import type * as Sentry from "@sentry/react-native"
import { env } from "../../env"
import { development } from "../development"

type Service = typeof Sentry
/** What is reported before the service runs; it is sent as soon as it does. */
let waiting: ((service: Service) => void)[] = []
const keptWaiting = 50
let service: Service | undefined
let isStarted = false
let isInConsole = false

const tell = (message: (service: Service) => void) => {
  if (service) message(service)
  else if (env.CRASH_REPORTER_DSN) waiting = [...waiting, message].slice(-keptWaiting)
}

/** Signed upload addresses carry their permission in the query, which is nobody else's business. */
const withoutQuery = (breadcrumb: Sentry.Breadcrumb) => {
  const url: unknown = breadcrumb.data?.url
  if (typeof url === "string") breadcrumb.data = { ...breadcrumb.data, url: url.split("?")[0] }
  return breadcrumb
}

export const crashReporter = {
  isStarted: () => isStarted,

  /** The metadata goes with every report. */
  async start(metadata: Record<string, string>) {
    isStarted = true
    await crashReporter.sendWaiting(metadata)
  },
  /**
   * Sends what was reported so far. A start that fails needs it, since it never gets as far as `start`. Without an address
   * for reports, nothing is loaded and nothing sent.
   */
  async sendWaiting(metadata: Record<string, string> = {}) {
    if (!env.CRASH_REPORTER_DSN) return
    const loaded = await import("@sentry/react-native")
    if (!service) loaded.init({ dsn: env.CRASH_REPORTER_DSN, beforeBreadcrumb: withoutQuery })
    loaded.setTags(metadata)
    service = loaded
    for (const message of waiting.splice(0)) message(loaded)
  },
  /** For whoever develops: a phone has no development panel. */
  showInConsole() {
    isInConsole = true
  },
  addMetadata: (section: string, values: Record<string, unknown>) =>
    tell(({ setContext }) => setContext(section, values)),
  setUser: (user: { id?: string; email?: string; name?: string }) =>
    tell(({ setUser }) => setUser({ id: user.id, email: user.email, username: user.name })),
}

/** Reports a failure that nobody sees otherwise. The place says what was being done. */
export const reportError = (place: string, error: unknown) => {
  const report = new Error(`${place}: ${error instanceof Error ? error.message : String(error)}`, {
    cause: error,
  })
  development.note("error", report.message)
  if (isInConsole) console.warn(report.message, error instanceof Error ? error.stack : error)
  tell(({ captureException }) => captureException(report))
}
