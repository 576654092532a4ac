import { AdminHelper } from "../../../helpers/admin-helper"
import { UserHelper } from "../../../helpers/user-helper"
import { Admin, Rep, User } from "../models/accounts"
import {
  badData,
  type Connection,
  call,
  list,
  ok,
  type Progress,
  rethrowWrapped,
  throwKind,
  throwServerMessage,
} from "../runner"
import { CURRENT_USER_ID } from "../transport/addresses"
import { addHeadersToRequest, platformOf } from "../transport/headers"
import { sendRequest } from "../transport/http-client"

const myself = `/rep/${CURRENT_USER_ID}`

/** Without a limit, a network that drops all requests would keep the sign-in dialog open for ever. */
const signInMs = 60_000

type SignInAnswer = {
  access_token: string
  refresh_token: string
  rep: string
  modules: string[]
  realm_token?: string | null
  exp?: number | null
}

/** Signing in, the signed-in account, and the representatives that an admin manages. */
export const accountCalls = {
  /** Sent without the transport: for a wrong password, that would renew the token of the previous account. */
  async login(
    { config }: Connection,
    namespace: string,
    userName: string,
    password: string,
    isTestAccount = false,
  ) {
    try {
      const headers = await addHeadersToRequest({
        "x-name-space": namespace,
        "user-username": userName,
        "user-password": password,
        "user-platform": platformOf("user"),
        ...(isTestAccount && { "is-test": "true", "no-legacy-server": "true" }),
      })
      const response = await sendRequest({
        method: "get",
        url: `${config.vurodEziUrl}/authenticate`,
        headers,
        timeout: signInMs,
      })
      if (!response.ok) return throwServerMessage(response)
      const answer = response.data as SignInAnswer
      return ok({
        login: {
          namespace,
          accessToken: answer.access_token,
          refreshToken: answer.refresh_token,
          userId: answer.rep,
          modules: answer.modules,
          realm_token: answer.realm_token ?? "",
          exp: answer.exp ?? 0,
        },
      })
    } catch (error) {
      return rethrowWrapped(error)
    }
  },

  loginAsAdmin: call({
    request: (namespace: string, email: string, password: string) => ({
      path: "/authenticate",
      headers: {
        "X-NAME-SPACE": namespace,
        "user-email": email,
        "user-password": password,
        "user-platform": platformOf("admin"),
        "Content-Type": "application/json",
      },
      timeout: signInMs,
    }),
    answer: (body: object) => ok({ adminData: Admin.fromSignIn(body) }),
    onProblem: throwKind,
  }),

  getCurrentUserId: async () => (await new UserHelper().getUser()).user_id,

  getCurrentUserData: call({
    request: () => ({
      path: myself,
      query: { withProductLines: true, populatedKeys: ["cover_photo"] },
      timeout: 1_200_000,
    }),
    answer: (rep: object) => ok({ user: User.from(rep) }),
    onError: badData,
  }),

  getCurrentAdminById: call({
    request: async () => ({ path: `/admins/${(await new AdminHelper().getAdmin()).admin_id}` }),
    answer: (admin: object) => ok({ adminData: Admin.from(admin) }),
    onError: badData,
  }),

  getReps: list({
    request: (progress?: Progress) => ({
      path: "/rep?disabled=false",
      query: { page: 1, per_page: 10 },
      timeout: 120_000,
      laterTimeout: 12_000,
      progress,
    }),
    item: (rep: object) => Rep.from(rep),
    answer: (reps) => ok({ reps }),
    onLaterProblem: badData,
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

  updateAdminOneSignalInfo: call({
    request: (adminId: string, notificationId: string) => ({
      method: "put",
      path: `/admin-safe-crud/${adminId}`,
      body: { notification_id: notificationId },
      timeout: 1_200_000,
    }),
    onProblem: throwKind,
  }),

  updateprofilePicture: call({
    request: (pictureUrl: string) => ({
      method: "put",
      path: myself,
      body: { profile_pic: pictureUrl },
    }),
  }),

  getUsers: call({
    request: () => ({ base: "main", path: "/users" }),
    answer: (users: Person[]) => ok({ users: users.map(person) }),
    onError: badData,
  }),

  getUser: call({
    request: (id: string) => ({ base: "main", path: `/users/${id}` }),
    answer: (user: Person) => ok({ user: person(user) }),
    onError: badData,
  }),
}

type Person = { id: string; name: string }
const person = ({ id, name }: Person) => ({ id, name })
