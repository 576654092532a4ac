/** So long people wait for a network that stands still, where their work is safe already. */
export const patienceMs = 20_000

/**
 * What a transfer gets on top of its usual time: on a weak network 10 kB come through in a second. A file that is given up
 * half-way begins anew, so that with too little time it would never arrive.
 */
export const extraMsFor = (bytes: number) => Math.ceil(bytes / 10)

export class TimeLimitError extends Error {}

/**
 * Gives a transfer up after a while. Without a limit it lasts until the platform gives up. The caller hears of the
 * end at once, since not every platform ends a transfer that hangs while its body is read.
 */
export async function withinTime<Value>(
  milliseconds: number | undefined,
  message: string,
  transfer: (signal: AbortSignal) => Promise<Value>,
) {
  const abort = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_, reject) => {
    if (milliseconds === undefined) return
    timer = setTimeout(() => {
      const error = new TimeLimitError(message)
      reject(error)
      abort.abort(error)
    }, milliseconds)
  })
  try {
    return await Promise.race([transfer(abort.signal), late])
  } finally {
    clearTimeout(timer)
  }
}
