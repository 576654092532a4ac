import { isRecent } from "../../utils/recent"

export const shortestPauseMs = 5_000
export const longestPauseMs = { hopeful: 10 * 60_000, refused: 2 * 3_600_000 }

const pauses = new Map<string, { since: number; lengthMs: number; isLasting: boolean }>()

/**
 * The pauses between attempts to send the same write. Each attempt with files costs their megabytes, so its
 * pause grows, whatever other writes arrive meanwhile.
 */
export const filePauses = {
  /**
   * After `endAll`, a lasting pause goes on growing from its old length: a refused write isn't accepted just
   * because the network is back.
   */
  begin(syncId: string, since: number, rest: keyof typeof longestPauseMs, isLasting = false) {
    const next = 2 * (pauses.get(syncId)?.lengthMs ?? shortestPauseMs / 2)
    pauses.set(syncId, { since, lengthMs: Math.min(next, longestPauseMs[rest]), isLasting })
  },
  isOver(syncId: string) {
    const { since = 0, lengthMs = 0 } = pauses.get(syncId) ?? {}
    return !isRecent(since, lengthMs)
  },
  end: (syncId: string) => void pauses.delete(syncId),
  endAll() {
    for (const [syncId, pause] of pauses)
      if (pause.isLasting) pause.since = 0
      else pauses.delete(syncId)
  },
}
