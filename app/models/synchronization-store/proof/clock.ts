const macrotask = globalThis.setImmediate

type Timer = { at: number; ring: () => void; isOfPhone: boolean }

/** Time that passes only when nothing is left to do, so that an hour of waiting costs nothing. */
export class Clock {
  private readonly timers = new Map<number, Timer>()
  private lastTimer = 0
  /** How far the phone's clock is off. */
  error = 0

  constructor(public now: number) {}

  /** Replaces the clock and the timers of this process. */
  install() {
    Date.now = () => this.now + this.error
    Object.assign(globalThis, {
      setTimeout: (ring: () => void, milliseconds = 0) => this.set(ring, milliseconds, true),
      clearTimeout: (timer: number) => this.timers.delete(timer),
    })
  }

  /** Runs work of the back office, whose clock is right. */
  rightly<Result>(work: () => Result) {
    const { error } = this
    this.error = 0
    const result = work()
    this.error = error
    return result
  }

  /** For what happens outside of the phone. */
  wait(milliseconds: number) {
    return new Promise<void>((resolve) => this.set(resolve, milliseconds, false))
  }

  /** The application has ended: its timers never fire. */
  forgetPhone() {
    for (const [number, { isOfPhone }] of this.timers) if (isOfPhone) this.timers.delete(number)
  }

  private set(ring: () => void, milliseconds: number, isOfPhone: boolean) {
    this.timers.set(++this.lastTimer, { at: this.now + milliseconds, ring, isOfPhone })
    return this.lastTimer
  }

  /** Runs everything that can be done without waiting. */
  settle() {
    return new Promise((resolve) => macrotask(resolve))
  }

  /** Lets the time pass: so many milliseconds, or until no timer is left. */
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
