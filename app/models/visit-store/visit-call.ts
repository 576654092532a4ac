import { OtherHelper } from "../../helpers/other-helper"

/** The phone call made in the visit, its two times in milliseconds as text. They outlive a restart. */
export const visitCall = () => ({
  getStartEndCall: () => OtherHelper.getStartEndCall(),
  setStartCall: (time: string) => OtherHelper.setStartCall(time),
  setEndCall: (time: string) => OtherHelper.setEndCall(time),
})
