import { env } from "../../env"

/** Something that the world outside does to a phone, such as a tapped push or a mocked position. */
type Event = { name: string; samples: Record<string, unknown>; fire: (value: never) => unknown }
/** A call to a service that isn't there, such as a posted notification. */
type Entry = { name: string; value: unknown; time: number }

const keptEntries = 100
const events: Record<string, Event> = {}
let log: readonly Entry[] = []
const listeners = new Set<() => void>()

/**
 * Stands in for the phone's surroundings in development and in tests. Adapters register the events that can't
 * happen by themselves, and log the calls that no real service gets. The development panel shows both; a test
 * in a browser reaches them as `development.fire("push", {…})` and `development.logged("notification")`.
 */
export const development = {
  isOn: env.mode === "DEV",

  /** Each sample becomes a button of the panel, which fires the event with the sample's value. */
  event<Value>(name: string, samples: Record<string, Value>, fire: (value: Value) => unknown) {
    if (development.isOn) events[name] = { name, samples, fire }
  },
  fire(name: string, value?: unknown) {
    const event = events[name]
    if (!event) throw new Error(`No event "${name}". There are: ${Object.keys(events).join(", ")}`)
    return event.fire(value as never) // The sender knows what the event takes.
  },
  events: () => Object.values(events),

  note(name: string, value: unknown) {
    if (!development.isOn) return
    log = [{ name, value, time: Date.now() }, ...log].slice(0, keptEntries)
    for (const listener of listeners) listener()
  },
  /** Newest first. */
  log: () => log,
  logged: (name: string) => log.filter((entry) => entry.name === name).map(({ value }) => value),
  subscribe(listener: () => void) {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
}

if (development.isOn) Object.assign(globalThis, { development })
