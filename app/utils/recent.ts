/**
 * Whether a time is less than `withinMs` ago. After the phone's clock was set back, `time` can lie far in the
 * future: that isn't recent, or a short pause would last for days.
 */
export const isRecent = (time: number, withinMs: number) => Math.abs(Date.now() - time) < withinMs
