import type { TxKey } from "../../../i18n"

export type LoginForm = { namespace: string; username: string; password: string }
type Rule = { isKept: (value: string) => boolean; message: TxKey }

const filled = (message: TxKey): Rule => ({ isKept: (value) => value !== "", message })

/** The checks of the sign-in form. The first one that fails gives a field its error message. */
export const loginSchema = (): Readonly<Record<keyof LoginForm, readonly Rule[]>> => ({
  namespace: [
    filled("loginScreen.emptyNameSpace"),
    // Letters typed with an Arabic keyboard can look right, but no company is found by them.
    { isKept: (value) => /^[!-~]*$/.test(value), message: "loginScreen.matches" },
  ],
  // An e-mail address or any other name: only the back office can tell whether it is valid.
  username: [filled("loginScreen.emptyUsername")],
  password: [filled("loginScreen.emptyPassword")],
})

/** The error message of each field that has one. */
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
