import { User } from "../models/accounts"
import { badData, call, ok, throwKind } from "../runner"
import { CURRENT_USER_ID } from "../transport/addresses"

const myself = `/rep/${CURRENT_USER_ID}`

/** The signed-in account, the representatives that an admin manages, and the company's settings. */
export const accountCalls = {
  getCurrentUserData: call({
    request: () => ({
      path: myself,
      query: { withProductLines: true, populatedKeys: ["cover_photo"] },
      timeout: 1_200_000,
    }),
    answer: (rep: object) => ok({ user: User.from(rep) }),
    onError: badData,
  }),

  putOneSignalInfo: call({
    request: (pushToken: string, notificationId: string) => ({
      method: "put",
      path: myself,
      body: { notification_id: notificationId, pushToken },
      timeout: 1_200_000,
    }),
    onProblem: throwKind,
  }),
}
