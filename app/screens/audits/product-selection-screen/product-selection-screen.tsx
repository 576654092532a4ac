/*
 * Lists the products chosen for the visit, lets their answers be edited or removed, and submits
 * them, either for a job or without one. On opening, the store is asked to select the job's
 * product and to get the item status types. Tapping a row sets the position, which decides what
 * the sheet edits, and saving writes the checked answer back to that position. Submitting passes
 * the request from the route to the store, and for a job the screen then closes.
 */
import { useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useEffect, useRef, useState } from "react"
import { FlatList, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import type { SheetHandle } from "../../../components/bottom-sheet"
import { FloatingButton, ROOM_FOR_FLOATING_BUTTON } from "../../../components/floating-button"
import { HeaderAction } from "../../../components/header-controls"
import { Loading } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { ScreenHeader } from "../../../components/screen-header"
import { useSending } from "../../../components/sending"
import { Swiper } from "../../../components/swiper"
import { translate } from "../../../i18n"
import { useShown, useStores } from "../../../models"
import { beginJob } from "../../../models/job-store/by-job"
import { getJobNavigationParams } from "../../../models/job-store/visit-jobs"
import { color } from "../../../theme"
import { showFailure, showToast } from "../../../utils"
import { NoProducts } from "./no-products"
import { ProductRow } from "./product-row"
import { itemStatusTint, ProductSelectionActionSheet, statusText } from "./product-selection-action-sheet"
import { type Answer, useValidation } from "./use-validation"

/**
 * The two loads on opening aren't awaited, so a rejection ends here as a message and not as an
 * unhandled one.
 */
const tell = (error: unknown) => showFailure(error, 1000)

/** Records the status of products at the client, as one activity of the visit. */
export const ProductSelectionScreen = observer(function ProductSelectionScreen() {
  const { goBack, navigate } = useNavigation()
  // `request` goes to beginJob and submitItems; `dynamic` says which product the job asks about.
  const { request, dynamic } = getJobNavigationParams(useRoute())
  const { bottom } = useSafeAreaInsets()
  const { productSelectionStore, representativeStore } = useStores()
  const { selectedProducts } = productSelectionStore
  const { repCanSubmitMultipleItemStatusProducts } = representativeStore.repData.permissions
  const isSufficient = useValidation()
  const sheet = useRef<SheetHandle>(null)
  const [position, setPosition] = useState(0)
  const { isSending, send } = useSending()
  const isJob = request.job === true

  useShown(() => productSelectionStore.getItemStatusTypes().catch(tell))
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useEffect(() => {
    // The store can tell the two cases apart: undefined means that there is no job, while an empty
    // string means a job that names no product.
    productSelectionStore.selectJobProduct(isJob ? (dynamic.product_id ?? "") : undefined).catch(tell)
  }, [])

  // Undefined when the position lies past the end, for example position 1 after the second of two
  // products was deleted. savePress then does nothing.
  const edited = selectedProducts[position]
  const _onProductSelected = (index: number) => {
    setPosition(index)
    sheet.current?.show()
  }
  const savePress = (answer: Answer) => {
    if (!edited || !isSufficient(answer)) return
    const { product, product_name, product_img } = edited
    // The answer replaces status, type, feedback and note, while product, name and picture are
    // carried over from the entry, as the sheet doesn't return them.
    productSelectionStore.updateSelectedProduct(position, { product, product_name, ...answer, product_img })
    // Saving the job's own product begins the job. Opening the screen or editing another product
    // doesn't, so a job that was merely looked at isn't counted as begun.
    if (product === dynamic.product_id) void beginJob(request)
    void sheet.current?.hide()
  }
  const submitSelectedProducts = () =>
    send(async () => {
      // Other products may have been chosen before the job was opened.
      const asked =
        selectedProducts.find(({ product }) => product === dynamic.product_id) ?? selectedProducts[0]
      // The job's product gets into the list on opening, without passing through savePress, so its
      // answer is checked here. Missing feedback or note is checked as an empty text. If the check
      // fails, its alert is shown and nothing is sent.
      if (isJob && asked) {
        const { feedback = "", note = "", status, item_status_type } = asked
        if (!isSufficient({ feedback, note, status, item_status_type })) return undefined
      }
      // The success message and the way back depend on this call: if it rejects, neither is
      // reached and the screen stays open.
      await productSelectionStore.submitItems(request)
      showToast(translate("productSelection.submitted"), null, 1500, "success")
      // This completes the job. More products would be sent as the same job again, so the screen closes.
      return isJob ? goBack : undefined
    })
  // An empty list dims the submit action and turns its press into nothing, but offers the add
  // button. With one product chosen, a second needs the permission for several and no job.
  const isAny = selectedProducts.length > 0
  // A job comes with its product. Another one can be added only if that product isn't on the phone.
  const canAdd = !isAny || (repCanSubmitMultipleItemStatusProducts && !isJob)

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="productSelection.title">
        {HeaderAction(() => isAny && void submitSelectedProducts(), translate("common.submit"), [
          styles.submit,
          !isAny && styles.off,
        ])}
      </ScreenHeader>
      <FlatList
        data={selectedProducts}
        keyExtractor={({ product }) => product}
        renderItem={({ item, index }) => (
          <Swiper showMe onPress={() => productSelectionStore.deleteSelectedProduct(index)}>
            <ProductRow
              name={productSelectionStore.nameOf(item)}
              image={item.product_img}
              text={item.status && statusText(item.status)}
              onPress={() => _onProductSelected(index)}
            />
          </Swiper>
        )}
        ListEmptyComponent={NoProducts}
        contentContainerStyle={{ paddingBottom: bottom + ROOM_FOR_FLOATING_BUTTON }}
      />
      {canAdd && (
        <FloatingButton
          iconType="Ionicons"
          iconName="add"
          color={itemStatusTint}
          label={translate("productSelection.selectProduct")}
          onPress={() => navigate("productPickerScreen")}
        />
      )}
      <ProductSelectionActionSheet
        actionSheetRef={sheet}
        answer={edited}
        buttonTx="productSelection.save"
        onPress={savePress}
      />
      <Loading modalVisible={isSending} translateKey="productSelection.submittingHint" />
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  submit: { fontWeight: "bold", color: itemStatusTint },
  off: { color: color.grayChateau },
})
