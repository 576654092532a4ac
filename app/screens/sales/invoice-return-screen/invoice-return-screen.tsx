/*
 * Shows the checkout of the selected client and takes the document from basket to submission. On
 * focus, the stores are set up for the checkout, and the basket and the client's balance are
 * requested side by side. Pressing submit stores the comment, waits for the debt if a limit
 * depends on it, checks the credit rules and asks for confirmation. Only then does the store get
 * the invoice, as it was when the button was pressed. The basket lives in the sales store, which
 * is reset when the screen unmounts.
 */
import { type RouteProp, useFocusEffect, useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useCallback, useEffect, useRef, useState } from "react"
import { ActivityIndicator, ScrollView, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { AmountRows } from "../../../components/amount-rows"
import { useBackOnline, useReturn } from "../../../components/back-online"
import { HeaderAction } from "../../../components/header-controls"
import { Icon } from "../../../components/icon"
import { IconButton } from "../../../components/icon-button"
import { Loading, useLoading } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { Pressable } from "../../../components/pressable"
import { ScreenHeader } from "../../../components/screen-header"
import { useSending } from "../../../components/sending"
import { SignatureCanvas } from "../../../components/signature-canvas"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { tellDelivery } from "../../../models/sales-store/tell-delivery"
import { color, typography } from "../../../theme"
import { confirmed, currencyFormat, knownAmount, showToast } from "../../../utils"
import { withinTime } from "../../../utils/time-limit"
import { BlockerUi } from "../blocker-ui"
import { CreditBox } from "../credit-box"
import { type CommentHandle, DocumentComment } from "../document-comment"
import { Section } from "../section"
import { useClientOfDocument } from "../use-own-document"
import { useSalesSync } from "../use-sales-sync"
import { DocumentButtons } from "./document-buttons"
import { useCreditRules } from "./use-credit-rules"

type Params = { readonly route?: string }

/**
 * Used for the sold and for the returned goods alike, while the summary has its own net labels.
 */
const sideLabels = [
  "invoiceReturnScreen.subTotal",
  "invoiceReturnScreen.discount",
  "invoiceReturnScreen.total",
  "invoiceReturnScreen.salesTax",
  "invoiceReturnScreen.grandTotal",
] as const
const netLabels = [
  "invoiceReturnScreen.netSubtotal",
  "invoiceReturnScreen.netDiscount",
  "invoiceReturnScreen.netTotal",
  "invoiceReturnScreen.netSalesTax",
  "invoiceReturnScreen.netGrandTotal",
] as const

/** How long a submission waits for the client's debt. After that, it goes on as without a network. */
const balanceMs = 10_000

/** For a balance that the user hasn't asked for: the screen shows by itself that it is unknown. */
const silently = () => {}

/** The checkout: sold and returned goods become one document, which is signed and submitted. */
export const InvoiceReturnScreen = observer(function InvoiceReturnScreen() {
  // The params are optional, so a screen that is opened without a route is an ordinary invoice.
  const isCashSale =
    useRoute<RouteProp<{ invoiceReturnScreen?: Params }>>().params?.route === "cashSalesInvoice"
  const navigation = useNavigation()
  const { networkInfoStore, salesPaymentStore, salesStore, serviceStore, settingsStore } = useStores()
  const { invoice, isPromotion } = salesStore
  const { items, return_items } = invoice
  const { currency } = settingsStore.salesSetting
  const { client } = salesStore
  // Null stands for "no limit" and hides the row below. A limit of 0 is a real limit and is shown,
  // which a plain truth test would get wrong.
  const creditLimit = client?.financials?.creditLimit ?? null
  // The way the screen was opened wins over the client's own terms: a credit client in a cash sale
  // is shown as paying cash, without the credit limit row.
  const isPaidInCash = isCashSale || client?.payment_type === "cash"
  // Goods on either side are enough for a document, so a return without a sale can be previewed
  // and submitted.
  const isEmpty = !items.length && !return_items.length
  const { bottom } = useSafeAreaInsets()
  const credit = useCreditRules()
  const { askToSync, syncOverlay } = useSalesSync()
  const comment = useRef<CommentHandle>(null)
  const { isLoading: isAskingBalance, load } = useLoading(true)
  const { isSending, send } = useSending()
  // Changes only the text of the overlay; `isSending` decides whether the overlay is visible.
  const [isWaitingForDebt, setIsWaitingForDebt] = useState(false)

  // The latest balance request. A submission waits for this one instead of starting its own, and a
  // ref is enough because nothing is rendered from it.
  const balance = useRef<Promise<void>>(undefined)
  // Has to keep its identity between renders: the focus effect depends on it, and a new function
  // each time would set up the checkout again after each render.
  const getBalance = useCallback(
    (fail?: () => void) => {
      balance.current = load(() => salesPaymentStore.getClientBalanceCounters(true), undefined, fail)
      return balance.current
    },
    [salesPaymentStore, load],
  )

  useClientOfDocument()
  // Runs at each focus and not just on mount, so the basket and the balance are asked for again
  // after a visit to the sales, balance or print screen.
  useFocusEffect(
    useCallback(() => {
      // These two calls come before `setupBasket`, so the store has been told which kind of
      // document is open when the basket is set up.
      salesStore.setupStructure("salesInvoice")
      salesStore.openCheckout(isCashSale)
      // The basket is on the phone, so it doesn't wait for the client's debt.
      void salesStore.setupBasket()
      void getBalance()
    }, [salesStore, isCashSale, getBalance]),
  )
  // Both values may be out of date after a time without a network. The user didn't ask for this,
  // so a failed balance request stays quiet.
  useBackOnline(() => {
    void getBalance(silently)
    void salesStore.renewStock()
  })
  // The representative may have called the office meanwhile, to have a limit changed.
  useReturn(salesStore.renewStock)
  // The reset belongs to unmounting and not to losing focus, so opening another screen on top
  // keeps the document. The comment field stores its text in a layout effect's clean-up, which
  // React runs before this one.
  useEffect(() => {
    void salesStore.renewStock()
    return () => salesStore.resetStore()
  }, [salesStore])

  // Only opens the print screen with a copy of the document; nothing is submitted, and the invoice
  // in the store isn't changed.
  const preview = async () => {
    // Without the company's custom lines, the receipt has the standard ones.
    await salesStore.getCustomInvoice().catch(() => {})
    // Read from the store after the wait and not taken from the render, so the preview has the
    // basket as it is now. The names shadow the outer ones on purpose of the lines below, which
    // must use this same state.
    const { invoice, withLocalNames } = salesStore
    const return_items = invoice.return_items.map((line) => ({
      ...line,
      variant: withLocalNames(line.variant),
    }))
    const shown = { ...invoice, return_items }
    navigation.navigate("printScreen", { type: "invoice", isPreview: true, invoice: shown })
  }

  // Takes the invoice as an argument because the store's own may have changed since the button was
  // pressed. The store gets the one that the person saw, so a total that has changed meanwhile
  // isn't sent unseen.
  const submitInvoice = (shown: typeof invoice) =>
    send(async () => {
      // Sold goods decide the kind: two sold lines with one returned line are told as an invoice,
      // and only a document without sold lines as a return.
      const type = shown.items.length > 0 ? "invoice" : "return"
      // If it fails, the store has already shown the reason.
      if (!(await salesStore.submitInvoice(shown))) return undefined
      tellDelivery(salesStore.delivery, type)
      // Not awaited: only the next document needs the new balance, and a failure can't undo this one.
      void getBalance(silently)
      // Hands over `goBack` itself without calling it here, and only if a work order is selected.
      // Otherwise there is nothing to do after sending.
      return serviceStore.selectedWorkOrder._id ? navigation.goBack : undefined
    })

  // The order matters: whatever can take time comes first, and the checks follow, so they judge
  // the state after the waiting. Example: for a credit client with a limit of 30,000 whose debt is
  // still unknown, the debt is awaited first and compared with the limit afterwards.
  const submit = async () => {
    // Kept here, since the back office can change the prices while the confirmation is open.
    const shown = salesStore.invoice
    await comment.current?.save()
    // An unknown debt would count as none, and the client could buy beyond the credit limit.
    if (salesPaymentStore.knownDebt === undefined && credit.hangsOnDebt()) {
      // Set before `send` shows the overlay, so that it doesn't say an invoice is being sent while
      // only the debt is awaited.
      setIsWaitingForDebt(true)
      // The time limit is 10,000 ms. Running out of time is no error for the user, hence
      // `silently`. The ref is read inside the callback, so it gives the latest request, and the
      // async function makes a promise even of an empty ref.
      await send(() => withinTime(balanceMs, "It goes on without", async () => balance.current), silently)
      setIsWaitingForDebt(false)
    }
    // Saving the comment waits for the basket. If the screen was left meanwhile, nothing is asked.
    if (!navigation.isFocused()) return
    // Checked after the waits, since the basket can lose its calculated prices in the meantime.
    // Such a basket must not go on to the confirmation.
    if (salesStore.isUncalculated)
      return showToast(translate("salesOrderScreen.calculateBasketBeforeSubmit"), null, 3000, "warning")
    // `credit` stems from the render in which the button was pressed. That does no harm here,
    // because `maySubmit` reads the stores itself and doesn't use the values of that render.
    if (!credit.maySubmit()) return
    // A document with a payment gets its own question, so the person learns of the payment before
    // confirming.
    const question = salesStore.invoice.payment ? "automaticPayment" : "submitInvoiceReturn"
    const isMeant = await confirmed({
      titleTx: "common.submit",
      messageTx: `invoiceReturnScreen.${question}`,
      yesTx: "salesOrderCartScreen.sendNow",
    })
    // Declining leaves the basket as it is, so the person can change it and press again.
    if (isMeant) await submitInvoice(shown)
  }

  const invoiceTx = isCashSale ? "invoiceReturnScreen.cashInvoice" : "invoiceReturnScreen.Invoice"
  // The three blocks of amounts read the same invoice. Their prefix tells them apart: "pre_" for
  // sold goods, "return_" for returned goods and an empty one for the summary.
  const amounts = { document: invoice, currency }
  return (
    <View style={styles.screen}>
      <ScreenHeader title={client?.name ?? ""}>
        <IconButton
          icon="receipt-outline"
          label={translate("ClientInvoiceDetailsScreen.draftInvoice")}
          disabled={isEmpty}
          onPress={preview}
        />
        {HeaderAction(() => submit(), translate("common.submit"), styles.submit, isEmpty)}
      </ScreenHeader>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        automaticallyAdjustKeyboardInsets
        contentContainerStyle={[styles.content, { paddingBottom: 24 + bottom }]}
      >
        <DocumentButtons invoiceTx={invoiceTx} mayBuyMore={credit.mayBuyMore} onSync={askToSync} />
        {client?.payment_type && (
          <View
            style={[styles.payment, { backgroundColor: isPaidInCash ? color.success : color.carrotOrange }]}
          >
            <Text style={styles.paymentText}>
              {`${translate("clientBalanceScreen.paymentType")}: ${translate(`clientBalanceScreen.${isPaidInCash ? "cash" : "credit"}`)}`}
            </Text>
          </View>
        )}
        <View>
          <Pressable
            role="link"
            onPress={() => navigation.navigate("clientBalanceScreen")}
            style={({ pressed }) => [styles.row, pressed && styles.pressed]}
          >
            <Text tx="clientDetails.clientBalance" style={styles.label} />
            {isAskingBalance ? (
              <ActivityIndicator size="small" color={color.salesInvoice} />
            ) : (
              <Text style={styles.value}>{knownAmount(salesPaymentStore.knownDebt, currency)}</Text>
            )}
            <Icon name="chevron-forward" size={20} color={color.grayChateau} />
          </Pressable>
          {creditLimit !== null && !isPaidInCash && (
            <View style={styles.row}>
              <Text tx="clientDetails.creditLimit" style={styles.label} />
              <Text style={styles.value}>{currencyFormat(creditLimit, currency)}</Text>
            </View>
          )}
        </View>

        <Section titleTx={invoiceTx} count={items.length}>
          <AmountRows {...amounts} prefix="pre_" labels={sideLabels} />
        </Section>
        <Section titleTx="invoiceReturnScreen.return" count={return_items.length}>
          <AmountRows {...amounts} prefix="return_" labels={sideLabels} />
        </Section>
        <Section titleTx="invoiceReturnScreen.summary">
          <AmountRows {...amounts} prefix="" labels={netLabels} />
        </Section>
        <Section titleTx="invoiceReturnScreen.comment">
          <DocumentComment ref={comment} placeholderTx="invoiceReturnScreen.yourComment" maxLength={200} />
        </Section>
        {items.length > 0 && (
          <Section titleTx="invoiceReturnScreen.signature">
            <SignatureCanvas
              // A new key for each signature: the old pad would still show a drawing that no longer counts.
              key={salesStore.signature}
              signatureValue={salesStore.signature}
              onSave={salesStore.updateSignature}
              handleOnClear={() => salesStore.updateSignature("")}
            />
          </Section>
        )}
      </ScrollView>

      {credit.problem && (
        <CreditBox problem={credit.problem} onDismiss={credit.dismiss} getBalance={() => getBalance()} />
      )}
      <BlockerUi
        isPromotion={isPromotion}
        isConnected={networkInfoStore.isConnected}
        title={translate("promotionScreen.internetError")}
      />
      {/* While the debt is awaited, nothing is being sent yet, so the text is another one. */}
      <Loading modalVisible={isSending} translateKey={isWaitingForDebt ? "common.loading" : undefined} />
      {syncOverlay}
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  submit: { fontFamily: typography.bold },
  content: { gap: 20, padding: 16 },
  payment: { alignItems: "center", padding: 8, borderRadius: 8 },
  paymentText: { fontFamily: typography.bold, fontSize: 14, color: color.dark },
  row: { flexDirection: "row", alignItems: "center", gap: 8, minHeight: 44 },
  pressed: { opacity: 0.6 },
  label: { flex: 1, fontSize: 15 },
  value: { fontFamily: typography.bold, fontSize: 16 },
})
