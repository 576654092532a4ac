import { useEffect, useState } from "react"
import { Keyboard } from "react-native"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { showToast } from "../../../utils"
import { PRODUCTION, SANDBOX } from "./environment-sheet"
import { faultsOf, type LoginForm } from "./login-schema"

type Field = keyof LoginForm

/** What is typed and chosen before a sign-in. For an observer. */
export const useLoginForm = () => {
  const { authStore } = useStores()
  const { credentials, keptAccount } = authStore
  const [values, setValues] = useState<LoginForm>({ namespace: "", username: "", password: "" })
  const [left, setLeft] = useState<readonly Field[]>([])
  const [environment, setEnvironment] = useState<number | undefined>(PRODUCTION)
  const [isAdminTicked, setIsAdminTicked] = useState(false)
  const [isDialogVisible, setIsDialogVisible] = useState(false)

  const isTest = environment === SANDBOX
  const isAdmin = !isTest && (keptAccount ? keptAccount.role === "admin" : isAdminTicked)
  const faults = faultsOf(values)

  useEffect(() => {
    const fill = async () => {
      if (credentials) {
        setValues(JSON.parse(credentials))
        if (!authStore.remmberMe) authStore.updateRemmberMe()
      }
      await authStore.findKeptAccount()
    }
    fill().catch((error) => showToast(error.message, null, 10_000, "danger"))
    return authStore.resetState
  }, [authStore, credentials])

  useEffect(() => {
    if (!keptAccount) return
    const { role, namespace, userName } = keptAccount
    setValues((before) =>
      authStore.isKeptOut({ role, namespace: before.namespace, userName: before.username })
        ? { namespace, username: userName, password: "" } // A remembered password was another account's.
        : before,
    )
  }, [authStore, keptAccount])

  return {
    isTest,
    isAdmin,
    environment,
    isDialogVisible,

    field: (name: Field) => ({
      value: values[name],
      fault: left.includes(name) ? faults[name] : undefined,
      onChangeText: (text: string) =>
        setValues((before) => ({ ...before, [name]: name === "password" ? text : text.trim() })),
      onBlur: () => setLeft((before) => [...before, name]),
    }),

    chooseEnvironment(chosen?: number) {
      setEnvironment(chosen)
      // Admins have no sandbox, and must not find themselves signing in as one when they come back from it.
      if (chosen === SANDBOX) setIsAdminTicked(false)
    },
    turnAdminTick: () => setIsAdminTicked(!isAdminTicked),
    hideDialog: () => setIsDialogVisible(false),

    async submit() {
      Keyboard.dismiss()
      setLeft(["namespace", "username", "password"])
      if (authStore.isLoading || Object.values(faults).some(Boolean)) return

      const namespace = values.namespace.trim().toLowerCase()
      const userName = values.username.trim().toLowerCase()
      if (authStore.isKeptOut({ role: isAdmin ? "admin" : "user", namespace, userName }))
        return showToast(translate("loginScreen.loginWithSameAccount"), null, 3000, "danger")

      setIsDialogVisible(true)
      try {
        if (isAdmin) await authStore.loginAsAdmin(namespace, userName, values.password)
        else await authStore.login(namespace, userName, values.password, isTest)
      } catch {
        // The dialog shows what went wrong.
      }
    },
  }
}
