import type { TxKey } from "../../../i18n"

export type LoginForm = { namespace: string; username: string; password: string }
type Rule = { isKept: (value: string) => boolean; message: TxKey }

const filled = (message: TxKey): Rule => ({ isKept: (value) => value !== "", message })

/** What a sign-in needs before it is worth a try. The first rule that is broken names the fault. */
export const loginSchema = (): Readonly<Record<keyof LoginForm, readonly Rule[]>> => ({
  namespace: [
    filled("loginScreen.emptyNameSpace"),
    // Typed with the keyboard in the other language, it looks right and is never found.
    { isKept: (value) => /^[!-~]*$/.test(value), message: "loginScreen.matches" },
  ],
  // An e-mail address or any name: the back office knows best.
  username: [filled("loginScreen.emptyUsername")],
  password: [filled("loginScreen.emptyPassword")],
})

/** The fault of each field that has one. */
export const faultsOf = (form: LoginForm) => {
  const schema = loginSchema()
  const faultOf = (field: keyof LoginForm) =>
    schema[field].find(({ isKept }) => !isKept(form[field]))?.message
  return {
    namespace: faultOf("namespace"),
    username: faultOf("username"),
    password: faultOf("password"),
  }
}
