import { dice } from "../../../../back-office/seed/random"

/** Everything that happens by chance in one history. The same seed gives the same history. */
export const chanceFrom = (seed: number) => {
  let throws = 0
  const next = () => dice(seed, throws++)
  return {
    upTo: (most: number) => Math.floor(next() * (most + 1)),
    is: (probability: number) => next() < probability,
    oneOf: <Item>(items: readonly Item[]) => items[Math.floor(next() * items.length)]!,
  }
}
export type Chance = ReturnType<typeof chanceFrom>
