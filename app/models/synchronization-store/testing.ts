import * as pauses from "../../services/offline/pauses"

/**
 * Has the stores that are created from now on try again after milliseconds, not seconds. Faster timers would do that,
 * too, but then a busy machine would exceed the time limits of requests.
 */
export const tryAgainSoon = () =>
  jest.replaceProperty(pauses as { shortestPauseMs: number }, "shortestPauseMs", 5)
