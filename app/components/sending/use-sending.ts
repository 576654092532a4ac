import { type NavigationAction, useFocusEffect, usePreventRemove } from "@react-navigation/native"
import { useCallback, useRef, useState } from "react"
import { hideToast, showFailure } from "../../utils/toast"
import { useNavigation } from "../navigating"

/** The actions of the header's back button and of the phone's back key. */
const stepsBack = ["GO_BACK", "POP"]
const tell = (error: unknown) => showFailure(error, 3000)

/**
 * For a screen that sends something. The user can't leave it before the result is known, and a double press
 * sends only once, also before the screen has rendered again.
 */
export const useSending = () => {
  const navigation = useNavigation()
  const [isSending, setIsSending] = useState(false)
  const [leave, setLeave] = useState<() => void>()
  const isBusy = useRef(false)
  /**
   * Navigation by the application itself while sending, such as to Home at the end of a visit. It follows
   * afterwards.
   */
  const postponed = useRef<NavigationAction>(undefined)
  usePreventRemove(isSending, ({ data: { action } }) => {
    if (!stepsBack.includes(action.type)) postponed.current ??= action
  })
  // If the user has opened another screen above this one meanwhile, leave this one on the return to it.
  useFocusEffect(useCallback(() => leave?.(), [leave]))

  /** `work` may answer a function that leaves the screen. If it fails, the user is told why, and stays. */
  const send = async (work: () => Promise<unknown>, fail = tell) => {
    if (isBusy.current) return
    isBusy.current = true
    setIsSending(true)
    // Otherwise the failure of the last attempt would still show after a success.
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
