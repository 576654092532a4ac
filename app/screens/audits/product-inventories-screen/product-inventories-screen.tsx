/*
 * Edits the inventory cards of the product selected in auditStore. The store owns the cards, and
 * every edit goes through updateInventoryCard with the new text, the field's name and the card's
 * id. The screen itself remembers only which card's date or photo is being set and which picture
 * is enlarged. Saving submits the cards, begins the job of the visit and then leaves.
 */
import { useRoute } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useEffect, useRef, useState } from "react"
import { Keyboard, ScrollView, StyleSheet, useColorScheme, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { DateTimePicker } from "../../../components/date-time-picker"
import { FloatingButton, ROOM_FOR_FLOATING_BUTTON } from "../../../components/floating-button"
import { HeaderAction } from "../../../components/header-controls"
import { ImageViewer } from "../../../components/image-viewer"
import { useNavigation } from "../../../components/navigating"
import { NoData } from "../../../components/no-data"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { VisionCamera } from "../../../components/vision-camera"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { beginJob } from "../../../models/job-store/by-job"
import { getJobNavigationParams } from "../../../models/job-store/visit-jobs"
import { color } from "../../../theme"
import { getFormattedDate, renderName, showToast } from "../../../utils"
import { doublePresses } from "../../../utils/double-press"
import { ProductInventoryCard } from "./product-inventory-card"

const tint = "rgb(48,188,150)"

/** "-1" stands for a number that was never filled in: its field is empty. */
const typed = (text: string) => (text === "-1" ? "" : text)

/** The counts of one product: a card for each place, price or expiry date. */
export const ProductInventoriesScreen = observer(function ProductInventoriesScreen() {
  const { goBack } = useNavigation()
  const { request } = getJobNavigationParams(useRoute())
  const { bottom } = useSafeAreaInsets()
  const isDark = useColorScheme() === "dark"
  const { auditStore } = useStores()
  const { manipulatedAudits, updateInventoryCard } = auditStore
  const list = useRef<ScrollView>(null)
  // doublePresses is passed uncalled, so React runs it once and the same checker lasts through all
  // renders. The cards share it: when it reports a second press, the deletion is skipped.
  const [isSecondPress] = useState(doublePresses)
  // This and the next state hold the id of a card, while viewed holds the address of a picture. In
  // all three, undefined means that the overlay is closed.
  const [dated, setDated] = useState<string>()
  const [photographed, setPhotographed] = useState<string>()
  const [viewed, setViewed] = useState<string>()
  // Makes the same call as the add button, once when the screen opens.
  useEffect(() => auditStore.pushManipulatedAudit(), [auditStore])

  // The order matters: the job begins only after the store has accepted the cards, and the screen
  // closes only after the job has begun. A refused submit shows the message and keeps the screen
  // open with its cards.
  const save = async () => {
    Keyboard.dismiss()
    if (!(await auditStore.submitInventories()))
      return showToast(translate("auditScreen.missingRequiredFields"), null, 1500, "danger")
    await beginJob(request)
    return goBack()
  }
  // May find nothing; the heading is then left out and the cards can still be edited.
  const product = auditStore.products.find(({ _id }) => _id === auditStore.selectedProduct)
  // Undefined when no card is being dated, and "0" when the card has no date. The picker gets no
  // date in either case.
  const pickedDate = manipulatedAudits.find(({ _id }) => _id === dated)?.exp_date

  // The cards are keyed by id because their fields keep their own text: with keys by position,
  // deleting one card would leave its text in the next. "-1" is shown as an empty field, while a
  // count of "0" stays visible as a real zero. Each change of the content's height scrolls to the
  // end, which brings a new card into view. The picker's date is built at noon local time, since a
  // bare date is read as midnight UTC and can fall on the day before in zones west of it.
  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="inventoryScreen.title" tint={tint}>
        {HeaderAction(() => save(), translate("common.save"), styles.save, !auditStore.areNumbersReadable)}
      </ScreenHeader>
      {product && (
        <Text role="heading" numberOfLines={2} style={styles.product}>
          {renderName(product.name, product.local_name)}
        </Text>
      )}
      {manipulatedAudits.length === 0 ? (
        <NoData noDataText={translate("auditScreen.noInventory")} />
      ) : (
        <ScrollView
          ref={list}
          keyboardShouldPersistTaps="handled"
          automaticallyAdjustKeyboardInsets
          onContentSizeChange={() => list.current?.scrollToEnd()}
          contentContainerStyle={{ paddingBottom: bottom + ROOM_FOR_FLOATING_BUTTON }}
        >
          {manipulatedAudits.map(({ _id, ...card }) => (
            <ProductInventoryCard
              key={_id}
              shelfQty={typed(card.shelf_qun)}
              shelfPrice={typed(card.shelf_price)}
              storeQty={typed(card.store_qun)}
              expDate={card.exp_date === "0" ? "" : card.exp_date}
              note={card.note}
              image={card.photo || undefined}
              editable
              hideDeleteIcon={false}
              onChangeShelfQty={(text) => updateInventoryCard(text, "shelf_qun", _id)}
              onChangeShelfPrice={(text) => updateInventoryCard(text, "shelf_price", _id)}
              onChangeStoreQty={(text) => updateInventoryCard(text, "store_qun", _id)}
              onChangeNote={(text) => updateInventoryCard(text, "note", _id)}
              handleExpDatePress={() => setDated(_id)}
              handleDeletePress={() => isSecondPress() || auditStore.deleteInventoryCard(_id)}
              handleAddPhotoPress={() => setPhotographed(_id)}
              handleImagePress={setViewed}
            />
          ))}
        </ScrollView>
      )}
      <FloatingButton
        iconType="Ionicons"
        iconName="add"
        color={tint}
        label={translate("productSelection.add")}
        onPress={() => auditStore.pushManipulatedAudit()}
      />
      <DateTimePicker
        usePickerOnly
        closeAfterConfirm
        isDarkModeEnabled={isDark}
        showDatePicker={dated !== undefined}
        hidePicker={() => setDated(undefined)}
        date={pickedDate && pickedDate !== "0" ? new Date(`${pickedDate}T12:00:00`) : undefined}
        onConfirm={(date) => {
          // A cleared date is stored as "0", the same mark that the cards and the picker read as
          // no date. Without a card id nothing is written.
          if (dated) updateInventoryCard(date ? getFormattedDate(date, "YYYY-MM-DD") : "0", "exp_date", dated)
        }}
      />
      {photographed !== undefined && (
        <VisionCamera
          isVisible
          handleCapturePress={(address) => updateInventoryCard(address, "photo", photographed)}
          onClose={() => setPhotographed(undefined)}
        />
      )}
      <ImageViewer
        isVisible={viewed !== undefined}
        images={viewed ? [viewed] : []}
        onClose={() => setViewed(undefined)}
      />
    </View>
  )
})

/**
 * The bottom padding of the cards is set where they are drawn, as it depends on the safe area and
 * on the room the add button needs.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  product: { paddingHorizontal: 16, paddingVertical: 8, fontSize: 16, fontWeight: "bold" },
  save: { fontWeight: "bold", color: tint },
})
