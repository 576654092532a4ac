let takers: (() => void)[] = []

export const takeBackKey = (goBack: () => void) => {
  const taker = () => goBack()
  takers.push(taker)
  return () => {
    takers = takers.filter((other) => other !== taker)
  }
}

/** The latest handler for the browser's back button, if there is any. */
export const backKeyTaker = () => takers.at(-1)
