/*
 * Shows the lines of the open sales document, and either submits it or leads on to the checkout.
 * Refreshing, repricing, emptying, calculating and choosing promotions run through the queue of
 * `useBasketEdits`, so that they follow one another instead of overlapping. Submitting first waits
 * for its own turn in that queue, and only then hands the work to `send`. The document itself
 * lives in the sales store, while the screen keeps just the camera's state and handles to the
 * comment field and the two sheets. Which buttons the bar offers follows from `isUncalculated` and
 * `processable`.
 */
import { type RouteProp, useFocusEffect, useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useCallback, useRef, useState } from "react"
import { ActivityIndicator, FlatList, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { useBackOnline } from "../../../components/back-online"
import { BottomSheet, type SheetHandle, SheetScrollView } from "../../../components/bottom-sheet"
import { Button } from "../../../components/button"
import { IconButton } from "../../../components/icon-button"
import { useLoading } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { useReadable } from "../../../components/quantity-stepper"
import { ScreenHeader } from "../../../components/screen-header"
import { useSending } from "../../../components/sending"
import { Text } from "../../../components/text"
import { VisionCamera } from "../../../components/vision-camera"
import { type TxKey, translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { reasonsOf } from "../../../models/sales-store/submission"
import { color, typography } from "../../../theme"
import { confirmed, showToast } from "../../../utils"
import { BusyBox } from "../busy-box"
import type { CommentHandle } from "../document-comment"
import { useOwnDocument } from "../use-own-document"
import { BasketFooter } from "./basket-footer"
import { BasketListItem } from "./basket-list-item"
import { FailureList } from "./failure-list"
import { SkippedPromotions } from "./skipped-promotions"
import { useBasketEdits } from "./use-basket-edits"

type Params = { readonly screenColor: string }

/**
 * Keyed by `kind.endsWith`, which, except for `checkout`, is also the name of the store method
 * that `_placeOrder` calls. `satisfies` checks the texts against `TxKey` but keeps the four exact
 * keys.
 */
const placeTx = {
  submitInvoice: "salesOrderScreen.placeOrder",
  submitLoad: "salesOrderScreen.load",
  submitUnload: "salesOrderScreen.unload",
  checkout: "salesOrderScreen.checkout",
} as const satisfies Record<string, TxKey>

/** Prices the basket again, if the back office prices each change. Without an answer, it stays as it is. */
const priceAnew = async (salesStore: RootStore["salesStore"]) => {
  // A failed request ends here, so the edit around it still counts as a success and shows no
  // message.
  if (salesStore.pricedBy === "live") await salesStore.updatePromotionBasket({}, false).catch(() => {})
}

/** The lines of the present document, and the button that submits it. */
export const Basket = observer(function Basket() {
  const { screenColor: tint } = useRoute<RouteProp<{ basket: Params }>>().params
  const navigation = useNavigation()
  const { networkInfoStore, representativeStore, salesStore, serviceStore } = useStores()
  const { repCanReadStock, repCanSkipPromotions } = representativeStore.repData.permissions
  const { invoice, isFromVan, isPromotion, isUncalculated, kind } = salesStore
  // The default covers a document without this list, so that the header can add up both lengths: 2
  // applied and none skipped give 2, and the promotions button appears.
  const { processable, promotions, skipped_promotions = [] } = invoice
  // The kind of document names the invoice property that holds its lines.
  const lines = invoice[kind.lines]
  const isOrder = kind.type === "proforma"
  const isTransfer = kind.basketStructure === "load" || kind.basketStructure === "unload"
  const { bottom } = useSafeAreaInsets()
  const { edits, isEditing } = useBasketEdits()
  const { isReadable, holdBack } = useReadable()
  const { isSending, send } = useSending()
  const { isLoading: isEmptying, load } = useLoading()
  const [isCameraOpen, setIsCameraOpen] = useState(false)
  const comment = useRef<CommentHandle>(null)
  const failureSheet = useRef<SheetHandle>(null)
  const promotionSheet = useRef<SheetHandle>(null)

  const begin = useOwnDocument()
  // The effect runs again whenever its callback changes while the screen is focused. `edits` is
  // made once per mount, so the renders that an edit causes don't start another refresh through
  // it.
  useFocusEffect(
    useCallback(() => {
      // The order matters: the store is set up first if needed, then loaded for this screen, and
      // only then is the basket priced.
      const refresh = async () => {
        // A checkout above this basket has closed, and has reset the store.
        if (begin()) await salesStore.setupBasket()
        await salesStore.onloadBasketScreen()
        await priceAnew(salesStore)
      }
      // `edit` catches failures and shows them itself, so the promise can be dropped. An effect
      // must not return it, since a returned value is taken as the cleanup.
      void edits.edit(refresh)
    }, [salesStore, begin, edits]),
  )
  // The back office may accept now what it has refused before.
  useBackOnline(() => {
    // The basket can stay mounted below another screen. It is then left alone, because the next
    // focus prices it anyway.
    if (navigation.isFocused()) void edits.edit(() => priceAnew(salesStore))
  })

  // Without a mounted comment field this resolves at once, and the edit that runs it still
  // succeeds.
  const saveComment = async () => comment.current?.save()
  const empty = async () => {
    const wasSigned = salesStore.signature !== ""
    // Taken before waiting in the queue, so that the reset applies to the document that was open
    // when the user confirmed.
    const { task } = salesStore
    const isEmptied = await edits.edit(async () => {
      // Otherwise, the comment field would save its text into the next basket when it is unmounted.
      await saveComment()
      await salesStore.resetBasket(true, task)
    })
    // `edit` has already shown the reason. The signature isn't touched and the user stays on the
    // screen.
    if (!isEmptied) return
    salesStore.updateSignature("")
    if (wasSigned) showToast(translate("salesOrderScreen.signatureReset"), null, 3000, "warning")
    navigation.goBack()
  }
  // `load` sets `isEmptying`, which puts a spinner in place of the delete button, so a second
  // press isn't possible meanwhile.
  const askToEmpty = async () => {
    if (await confirmed({ titleTx: "common.areYouSure" })) await load(empty)
  }

  // Works on the newest input: if 5 was just typed, the queue stores the 5, then the comment is
  // saved, and then the basket is calculated, all in one turn.
  const calculate = () =>
    edits.edit(async () => {
      await saveComment()
      await salesStore.calculateCart()
    })

  const { isConnected } = networkInfoStore
  // Passes its checks in a fixed order: earlier edits must be through and the comment saved, the
  // screen must still be focused, and the basket must be calculated. The queue may store a typed
  // quantity on the way, which is why `isUncalculated` is read from the store here and not from
  // the value of the last render.
  const _placeOrder = async () => {
    // Pricing a new quantity can take long. If the screen was left meanwhile, nothing is submitted.
    if (!(await edits.edit(saveComment)) || !navigation.isFocused()) return
    // A quantity was just typed. The back office still has the previous basket, and would restore it.
    if (salesStore.isUncalculated)
      return showToast(translate("salesOrderScreen.calculateBasketBeforeSubmit"), null, 3000, "warning")
    const { endsWith } = kind
    if (endsWith === "checkout") {
      const parameters = salesStore.cashSalesInvoice ? { route: "cashSalesInvoice" } : {}
      return navigation.navigate("invoiceReturnScreen", parameters)
    }
    // Settled before submitting, so that nothing the submission does to the stores can change it.
    const isForWorkOrder = isOrder && Boolean(serviceStore.selectedWorkOrder._id)
    // A result of false and a thrown error both end in `undefined`, so no navigation is handed
    // over. After a success, the returned function reads the route stack when it is called: with
    // `salesScreen` right below the basket, an order for a work order pops 2 screens, otherwise 1.
    await send(async () => {
      // If it fails, the store has already shown the reason.
      if (!(await salesStore[endsWith]().catch(() => false))) return undefined
      // For an order, the message follows when the back office has answered.
      if (isTransfer) showToast(translate("salesOrderCartScreen.orderSent"), null, 1000, "success")
      // Returns to the work order, and skips the catalogue.
      return () =>
        navigation.pop(isForWorkOrder && navigation.getState().routes.at(-2)?.name === "salesScreen" ? 2 : 1)
    })
  }

  // Disables every button of the bar, also the one for calculating. An order with promotions needs
  // a connection; other documents stay enabled offline.
  const isOff = !lines.length || !isReadable || (isOrder && isPromotion && !isConnected)
  // An uncalculated basket offers only the calculation, whatever the last answer was. After that,
  // true gives the submit button, false or null gives the error list, and undefined gives neither.
  const isRefused = !isUncalculated && (processable === false || processable === null)
  const button = { disabled: isOff, style: styles.button }
  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="salesOrderScreen.basket" note={salesStore.client?.name}>
        {repCanSkipPromotions && isPromotion && promotions.length + skipped_promotions.length > 0 && (
          <IconButton
            type="MaterialCommunityIcons"
            icon="playlist-check"
            size={28}
            label={translate("salesOrderScreen.promotions")}
            color={tint}
            onPress={() => promotionSheet.current?.show()}
          />
        )}
        {isEmptying ? (
          <ActivityIndicator size="small" color={tint} style={styles.lastAction} />
        ) : (
          <IconButton
            icon="trash-outline"
            label={translate("common.delete")}
            color={tint}
            disabled={!lines.length}
            onPress={askToEmpty}
            style={styles.lastAction}
          />
        )}
      </ScreenHeader>

      <FlatList
        data={lines}
        keyExtractor={({ _id }, index) => `$_${_id}${index}`}
        renderItem={({ item, index }) => (
          <BasketListItem
            item={item}
            index={index}
            color={tint}
            currency={invoice.currency}
            isFromVan={isFromVan}
            repCanReadStock={repCanReadStock}
            edits={edits}
            holdBack={holdBack}
          />
        )}
        ItemSeparatorComponent={Divider}
        ListFooterComponent={
          <BasketFooter color={tint} comment={comment} openCamera={() => setIsCameraOpen(true)} />
        }
        keyboardShouldPersistTaps="handled"
        automaticallyAdjustKeyboardInsets
      />

      <View style={[styles.bar, { paddingBottom: 12 + bottom }]}>
        {isUncalculated ? (
          <Button {...button} tx="salesOrderScreen.calculate" color={tint} onPress={calculate} />
        ) : (
          processable && <Button {...button} tx={placeTx[kind.endsWith]} color={tint} onPress={_placeOrder} />
        )}
        {isRefused && (
          <Button
            {...button}
            tx="salesOrderScreen.viewErrors"
            color={color.danger}
            onPress={() => failureSheet.current?.show()}
          />
        )}
      </View>

      <BottomSheet ref={failureSheet} gestureEnabled>
        <SheetScrollView contentContainerStyle={styles.failures}>
          <Text role="heading" tx="salesOrderScreen.errorList" style={styles.failuresTitle} />
          <FailureList reasons={reasonsOf(invoice)} />
        </SheetScrollView>
      </BottomSheet>
      <SkippedPromotions
        sheet={promotionSheet}
        document={invoice}
        color={tint}
        isBusy={isEditing}
        onPressApply={async (chosen) => {
          // `edit` resolves to false instead of throwing, so the sheet is hidden after a failure
          // too.
          await edits.edit(() => salesStore.updatePromotionBasket(chosen, false))
          await promotionSheet.current?.hide()
        }}
      />
      {isCameraOpen && (
        <VisionCamera
          isVisible
          withDrawing
          onClose={() => setIsCameraOpen(false)}
          handleCapturePress={(_, photo) => salesStore.updateMedia([...salesStore.media, photo])}
        />
      )}
      <BusyBox
        color={tint}
        isBusy={isEditing || isSending || salesStore.loadingCart}
        text={
          salesStore.isCalculatingCart
            ? // This text is English in both languages.
              "Calculating.."
            : salesStore.loadingCart
              ? translate("salesOrderCartScreen.updatingChanges")
              : isSending
                ? translate("salesOrderCartScreen.sending")
                : undefined
        }
      />
    </View>
  )
})

/**
 * Defined outside `Basket`, so the list gets the same component on each render and doesn't mount
 * its separators anew.
 */
const Divider = () => <View style={styles.divider} />

/**
 * `lastAction` is shared by the delete button and its spinner, so the header doesn't shift when
 * they swap. On a screen 320 wide, the padding of `bar` leaves 288, and `maxWidth` narrows the 300
 * of `button` to that.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  lastAction: { width: 44, marginEnd: 8 },
  divider: { height: StyleSheet.hairlineWidth, marginHorizontal: 16, backgroundColor: color.line },
  bar: {
    alignItems: "center",
    paddingTop: 12,
    paddingHorizontal: 16,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: color.lighterGrey,
    backgroundColor: color.light,
  },
  button: { width: 300, maxWidth: "100%", borderRadius: 30 },
  failures: { padding: 16 },
  failuresTitle: { fontFamily: typography.bold, fontSize: 18 },
})
