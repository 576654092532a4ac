import { Platform } from "react-native"
import { env } from "../env"

/** What a sign-in at the back office gives. */
export class Login {
  accessToken = ""
  refreshToken = ""
  userId = ""
  namespace = ""
  modules: string[] = []
  realm_token?: string
  exp = 0

  constructor(values: Partial<Login> = {}) {
    this.setAttributes(values)
  }

  setAttributes(values: Partial<Login>) {
    Object.assign(this, values)
  }
}

type Answer = {
  access_token?: string
  refresh_token?: string
  rep?: string
  modules?: string[]
  realm_token?: string
  message?: string
}

/** Signs in by itself, past the requests of the application: those need the tokens that this one brings. */
export const login = async (namespace: string, userName: string, password: string) => {
  const response = await fetch(`${env.VURODEZI_URL}/authenticate`, {
    headers: {
      "x-name-space": namespace,
      "user-username": userName,
      "user-password": password,
      "user-platform": Platform.OS,
    },
  })
  const answer: Answer = await response.json()
  if (!response.ok) throw new Error(answer.message ?? `The sign-in failed with status ${response.status}`)
  return {
    kind: "ok" as const,
    login: new Login({
      namespace,
      accessToken: answer.access_token,
      refreshToken: answer.refresh_token,
      userId: answer.rep,
      modules: answer.modules,
      realm_token: answer.realm_token ?? "",
    }),
  }
}
