/** How long the user waits for a network that doesn't respond, where the work is already stored. */
export const patienceMs = 20_000

/**
 * The additional time for a transfer, for a network with only 10 kB per second. A file that is given up
 * half-way starts again from its beginning, so with too little time it would never arrive.
 */
export const extraMsFor = (bytes: number) => Math.ceil(bytes / 10)

export class TimeLimitError extends Error {}

/**
 * Ends a transfer after a time limit; without one, the platform decides. The caller gets the error at once,
 * since some platforms don't end a transfer that hangs while its body is read.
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
