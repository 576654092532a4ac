import type * as Sentry from "@sentry/react-native"
import { env } from "../../env"
import { development } from "../development"

type Service = typeof Sentry
/** Reports from before the service has started. They are sent as soon as it has. */
let waiting: ((service: Service) => void)[] = []
const keptWaiting = 50
let service: Service | undefined
let isStarted = false
let isInConsole = false

const tell = (message: (service: Service) => void) => {
  if (service) message(service)
  else if (env.CRASH_REPORTER_DSN) waiting = [...waiting, message].slice(-keptWaiting)
}

/** The query of a signed upload address grants access to the file, so it must not get into a report. */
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
   * Sends the reports so far. Also called when the application fails to start, since `start` isn't reached
   * then. Without an address for reports, nothing is loaded or sent.
   */
  async sendWaiting(metadata: Record<string, string> = {}) {
    if (!env.CRASH_REPORTER_DSN) return
    const loaded = await import("@sentry/react-native")
    if (!service) loaded.init({ dsn: env.CRASH_REPORTER_DSN, beforeBreadcrumb: withoutQuery })
    loaded.setTags(metadata)
    service = loaded
    for (const message of waiting.splice(0)) message(loaded)
  },
  /** For developers: a phone has no development panel. */
  showInConsole() {
    isInConsole = true
  },
  addMetadata: (section: string, values: Record<string, unknown>) =>
    tell(({ setContext }) => setContext(section, values)),
  setUser: (user: { id?: string; email?: string; name?: string }) =>
    tell(({ setUser }) => setUser({ id: user.id, email: user.email, username: user.name })),
}

/** Reports a failure that no screen shows. `place` says what the application was doing. */
export const reportError = (place: string, error: unknown) => {
  const report = new Error(`${place}: ${error instanceof Error ? error.message : String(error)}`, {
    cause: error,
  })
  development.note("error", report.message)
  if (isInConsole) console.warn(report.message, error instanceof Error ? error.stack : error)
  tell(({ captureException }) => captureException(report))
}
