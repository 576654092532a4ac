import { useState } from "react"
import { latestQuestion } from "../../utils/latest-question"

/** Asks for a report, and knows whether one is on its way. Whoever asks twice waits for the second answer only. */
export const useLatestReport = (tellFailure: () => void) => {
  const [isLoading, setIsLoading] = useState(false)
  const [questions] = useState(latestQuestion)
  const load = async (question: Promise<unknown>) => {
    setIsLoading(true)
    try {
      await questions.ask(question, () => setIsLoading(false))
    } catch {
      setIsLoading(false)
      tellFailure()
    }
  }
  return { isLoading, load }
}
