/*
 * Turns a credit or debt problem into the text and actions that `CreditDisabled` displays. As an
 * observer, it follows the connection, the client's limit and the currency while it is open. An
 * unknown debt leads to `getBalance`, the other problems to the payments screen.
 */
import { observer } from "mobx-react-lite"
import { useNavigation } from "../../components/navigating"
import { translate } from "../../i18n"
import { useStores } from "../../models"
import type { creditProblem, debtProblem } from "../../sales/limits"
import { currencyFormat } from "../../utils"
import { CreditDisabled } from "./credit-disabled"

/**
 * Derived from the two checks, so a new result there becomes part of this type by itself.
 * `NonNullable` drops the empty result.
 */
export type CreditProblem = NonNullable<ReturnType<typeof creditProblem> | ReturnType<typeof debtProblem>>

type CreditBoxProps = {
  problem: CreditProblem
  onDismiss: () => void
  /** Asks the back office what the client owes. */
  getBalance: () => unknown
}

/** Why the client can't buy on credit now, with a button that leads to the client's payments. */
export const CreditBox = observer(function CreditBox({ problem, onDismiss, getBalance }: CreditBoxProps) {
  const navigation = useNavigation()
  const { mapStore, networkInfoStore, settingsStore } = useStores()
  // The texts are functions, so only the one needed is built. "unknown" has no entry, and its
  // title stays undefined.
  const titles: Partial<Record<CreditProblem, () => string>> = {
    exceeded: () => translate("invoiceReturnScreen.invoiceLimit"),
    late: () => translate("invoiceReturnScreen.customerExceededAllowableAgingLimit"),
    overdrawn: () =>
      translate("invoiceReturnScreen.customerExceededInvoiceBalanceLimit", {
        invoice_balance_limit: currencyFormat(
          mapStore.selectedClient?.invoice_balance_limit,
          settingsStore.salesSetting.currency,
        ),
      }),
  }
  return (
    <CreditDisabled
      Connected={networkInfoStore.isConnected}
      wasOffline={problem === "unknown"}
      title={titles[problem]?.()}
      hideMe={onDismiss}
      goToPay={() => navigation.navigate("clientBalanceScreen")}
      tryAgain={getBalance}
    />
  )
})
