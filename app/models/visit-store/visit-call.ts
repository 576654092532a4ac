import { OtherHelper } from "../../helpers/other-helper"

/**
 * Start and end of the phone call made in the visit, in milliseconds as text. They are stored, so they
 * survive a restart.
 */
export const visitCall = () => ({
  getStartEndCall: () => OtherHelper.getStartEndCall(),
  setStartCall: (time: string) => OtherHelper.setStartCall(time),
  setEndCall: (time: string) => OtherHelper.setEndCall(time),
})
