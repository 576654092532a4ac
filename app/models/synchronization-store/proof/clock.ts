const macrotask = globalThis.setImmediate

type Timer = { at: number; ring: () => void }

/** Time that passes only when nothing is left to do, so that an hour of waiting costs nothing. */
export class Clock {
  private readonly timers = new Map<number, Timer>()
  private lastTimer = 0

  constructor(public now: number) {}

  /** From now on, everybody in this process lives by this clock. */
  install() {
    Date.now = () => this.now
    const setTimeout = (ring: () => void, milliseconds = 0) => {
      this.timers.set(++this.lastTimer, { at: this.now + milliseconds, ring })
      return this.lastTimer
    }
    Object.assign(globalThis, { setTimeout, clearTimeout: (timer: number) => this.timers.delete(timer) })
  }

  wait(milliseconds: number) {
    return new Promise<void>((resolve) => setTimeout(resolve, milliseconds))
  }

  /** Lets everybody do what can be done without waiting. */
  settle() {
    return new Promise((resolve) => macrotask(resolve))
  }

  /** Lets the time pass: so many milliseconds, or until nobody waits for anything. */
  async run(milliseconds = Number.POSITIVE_INFINITY) {
    const end = this.now + milliseconds
    for (;;) {
      await this.settle()
      let next: [number, Timer] | undefined
      for (const timer of this.timers) if (!next || timer[1].at < next[1].at) next = timer
      if (!next || next[1].at > end) break
      const [number, { at, ring }] = next
      this.timers.delete(number)
      this.now = at
      ring()
    }
    if (Number.isFinite(end)) this.now = end
  }
}
