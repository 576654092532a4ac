import { type NavigationAction, useFocusEffect, usePreventRemove } from "@react-navigation/native"
import { useCallback, useRef, useState } from "react"
import { hideToast, showFailure } from "../../utils/toast"
import { useNavigation } from "../navigating"

/** What an impatient person does: the header's arrow and the phone's own way back. */
const stepsBack = ["GO_BACK", "POP"]
const tell = (error: unknown) => showFailure(error, 3000)

/**
 * For a screen that sends something. Nobody leaves it meanwhile, because he would never learn what became of it; and the
 * second press of an impatient thumb, which comes before the screen has drawn itself anew, does nothing.
 */
export const useSending = () => {
  const navigation = useNavigation()
  const [isSending, setIsSending] = useState(false)
  const [leave, setLeave] = useState<() => void>()
  const isBusy = useRef(false)
  /** Where the application itself wanted to lead, such as home at the end of the visit. */
  const postponed = useRef<NavigationAction>(undefined)
  usePreventRemove(isSending, ({ data: { action } }) => {
    if (!stepsBack.includes(action.type)) postponed.current ??= action
  })
  // Who has opened something over this screen meanwhile is led out of it when he comes back.
  useFocusEffect(useCallback(() => leave?.(), [leave]))

  /** The work may answer the way out, a function. Where it fails, the person is told why and stays. */
  const send = async (work: () => Promise<unknown>, fail = tell) => {
    if (isBusy.current) return
    isBusy.current = true
    setIsSending(true)
    // What went wrong the last time would still stand there when this time all went well.
    hideToast()
    const answered = await work().catch(fail)
    const elsewhere = postponed.current
    const wayOut = elsewhere ? () => navigation.dispatch(elsewhere) : (answered as (() => void) | undefined)
    const isOver = typeof wayOut === "function"
    // Once it is sent, it can't be sent again.
    isBusy.current = isOver
    if (isOver) setLeave(() => wayOut)
    setIsSending(false)
  }
  return { isSending: isSending || leave !== undefined, send }
}
