const takers: (() => void)[] = []

export const takeBackKey = (goBack: () => void) => {
  takers.push(goBack)
  return () => void takers.splice(takers.lastIndexOf(goBack), 1)
}

/** Who has the browser's back button now, if anybody. */
export const backKeyTaker = () => takers.at(-1)
