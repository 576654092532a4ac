import { performance } from "node:perf_hooks"

/** Can answer a number, which is then compared in place of the duration. */
type Work = (round: number) => unknown

export const median = (values: number[]) =>
  values.sort((one, other) => one - other)[Math.floor(values.length / 2)] ?? 0

const measure = async (work: Work, round: number) => {
  const start = performance.now()
  const counted = await work(round)
  return typeof counted === "number" ? counted : performance.now() - start
}

/**
 * Prints how many times as long our work takes as the bare work. Both run in turns and the medians are
 * compared, so a busy machine doesn't change the ratio. The time of `prepare` isn't measured.
 */
export const compare = (
  title: string,
  atMost: number,
  prepare: () => Promise<{ bare: Work; ours: Work }> | { bare: Work; ours: Work },
  rounds = 31,
  unit = "ms",
) =>
  test(title, async () => {
    const { bare, ours } = await prepare()
    const times: { bare: number; ours: number }[] = []
    for (let round = 0; round < rounds; round++) {
      const isOursFirst = round % 2 === 0
      const before = isOursFirst ? await measure(ours, round) : 0
      const bareTime = await measure(bare, round)
      times.push({ bare: bareTime, ours: isOursFirst ? before : await measure(ours, round) })
    }
    const ratio = median(times.map((time) => time.ours / time.bare))
    const [ourTime, bareTime] = [
      median(times.map((time) => time.ours)),
      median(times.map((time) => time.bare)),
    ]
    const verdict = ratio <= atMost ? "  " : "! "
    process.stdout.write(
      `${verdict}${title.padEnd(52)} ${ratio.toFixed(2).padStart(6)}   (at most ${atMost}; ${ourTime.toFixed(2)} to ${bareTime.toFixed(2)} ${unit})\n`,
    )
  })
