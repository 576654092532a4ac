let takers: (() => void)[] = []

export const takeBackKey = (goBack: () => void) => {
  const taker = () => goBack()
  takers.push(taker)
  return () => {
    takers = takers.filter((other) => other !== taker)
  }
}

/** Who has the browser's back button now, if anybody. */
export const backKeyTaker = () => takers.at(-1)
