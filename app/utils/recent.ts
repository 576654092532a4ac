/**
 * Whether something was less than so long ago. The phone's clock can be set back, by as much as it was wrong before: what
 * would lie ahead of it isn't recent, or a moment would last for days.
 */
export const isRecent = (time: number, withinMs: number) => Math.abs(Date.now() - time) < withinMs
