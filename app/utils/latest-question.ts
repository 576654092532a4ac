/**
 * A place that shows the answer to the last question only. People ask faster than phones and networks answer, and an
 * older answer can come last:
 *
 *   const isWanted = questions.ask()
 *   const found = await search(text)
 *   if (isWanted()) show(found)
 */
export const latestQuestion = () => {
  let last: object | undefined
  return {
    /** Answers whether this is still the last question. */
    ask() {
      const question = {}
      last = question
      return () => last === question
    },
    /** Nobody waits for an answer any more. */
    forget() {
      last = undefined
    },
  }
}
