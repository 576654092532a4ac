/*
 * Asks for the answer about one product in a bottom sheet: status, type, feedback and note. The
 * outer component sets up the sheet, while Content keeps a draft in its own state, prefilled from
 * a present answer, and hands it over when the button is pressed. The caller then checks the
 * draft, stores it and closes the sheet. The type is picked in a second sheet, which is shown and
 * hidden by name through SheetManager.
 */
import { observer } from "mobx-react-lite"
import { type Ref, useState } from "react"
import { StyleSheet, useWindowDimensions, View } from "react-native"
import {
  BottomSheet,
  type SheetHandle,
  SheetManager,
  SheetScrollView,
} from "../../../components/bottom-sheet"
import { Button } from "../../../components/button"
import { IconButton } from "../../../components/icon-button"
import { PickerActionSheet } from "../../../components/picker-action-sheet"
import { Pressable } from "../../../components/pressable"
import { RadioButton } from "../../../components/radio-button"
import { Text, TextInput } from "../../../components/text"
import { type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import {
  type ItemStatus,
  itemStatuses,
} from "../../../models/product-selection-store/product-selection-store"
import { color } from "../../../theme"
import { capitalize, renderName } from "../../../utils"
import { plainNumber } from "../../../utils/money"
import { type Answer, isNumeric } from "./use-validation"

/**
 * The submit button below writes the same colour as #a200ff (a2 is 162, ff is 255), so a change
 * has to be made in both places.
 */
export const itemStatusTint = "rgb(162,0,255)"
/**
 * The translation key is built from the status itself, so a new status needs a text under
 * productSelection with exactly its name. A translation that comes back undefined becomes an empty
 * string.
 */
export const statusText = (status: ItemStatus) => capitalize(translate(`productSelection.${status}`) ?? "")

type ProductSelectionActionSheetProps = {
  /**
   * The caller shows and hides the sheet through this handle, as nothing in here does so.
   */
  actionSheetRef: Ref<SheetHandle>
  /** The present answer. Without it, the company's default type is chosen. */
  answer?: Partial<Answer>
  /**
   * Tells what the press leads to: the picker passes its text for adding, the list of selected
   * products its text for saving.
   */
  buttonTx: TxKey
  /** The sheet stays open: the caller closes it after the answer was accepted. */
  onPress: (answer: Answer) => void
}

/** Asks for the status of one product at the client. */
export const ProductSelectionActionSheet = ({
  actionSheetRef,
  ...content
}: ProductSelectionActionSheetProps) => {
  // Taken from the hook and not read once, so the sheet's share of 80 percent follows a rotation:
  // a window 800 high gives a sheet of 640.
  const { height } = useWindowDimensions()
  return (
    <BottomSheet
      ref={actionSheetRef}
      gestureEnabled
      closesBeside={false}
      indicatorColor={itemStatusTint}
      containerStyle={{ height: height * 0.8, backgroundColor: color.light }}
    >
      <Content {...content} />
    </BottomSheet>
  )
}

/**
 * The draft states read the answer when this component mounts. A different answer passed later
 * doesn't overwrite them, so new initial values need a new mount.
 */
const Content = observer(function Content({
  answer,
  buttonTx,
  onPress,
}: Omit<ProductSelectionActionSheetProps, "actionSheetRef">) {
  const { itemStatusTypes } = useStores().productSelectionStore
  const [status, setStatus] = useState<ItemStatus | "">(answer?.status ?? "")
  const [feedback, setFeedback] = useState(answer?.feedback ?? "")
  const [note, setNote] = useState(answer?.note ?? "")
  // The default applies just when there is no answer at all. With t1 as the default type, a
  // missing answer starts at t1, but an answer whose type is null stays at null, so a type left
  // out on purpose isn't filled in again.
  const [type, setType] = useState(
    answer
      ? (answer.item_status_type ?? null)
      : (itemStatusTypes.find(({ is_default }) => is_default)?._id ?? null),
  )
  // Decides how feedback is handled: with this status the field gets a numeric keyboard, edits are
  // filtered, and the text passes through plainNumber on submit. With any other status it is
  // handed over as typed.
  const isCounted = status === "current_user"
  // Undefined without a type, and also when the id isn't among the types at hand. The row then
  // offers to add a type, while the id in the state stays as it is and is still submitted.
  const chosen = itemStatusTypes.find(({ _id }) => _id === type)
  const nameOf = ({ name, local_name }: (typeof itemStatusTypes)[number]) => renderName(name, local_name)

  const onSelectStatus = (value: ItemStatus) => {
    // Words left from another status are cleared here, because this one expects a number. Feedback
    // that passes as a number is kept.
    if (value === "current_user" && !isNumeric(feedback)) setFeedback("")
    setStatus(value)
  }
  // While a number is expected, an edit that can't be read as one empties the whole field; it
  // doesn't restore the previous value.
  const write = (text: string) => setFeedback(isCounted && !isNumeric(text) ? "" : text)

  return (
    <>
      <SheetScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
        <Text role="heading" tx="productSelection.statusPicker" style={styles.title} />
        <View role="radiogroup">
          {itemStatuses.map((value) => (
            <View key={value} style={styles.row}>
              {/* Makes the text pressable, too. Hidden from screen readers and the keyboard, which use
                  the button beside it. */}
              <Pressable aria-hidden tabIndex={-1} onPress={() => setStatus(value)} style={styles.label}>
                <Text numberOfLines={2} style={styles.labelText}>
                  {statusText(value)}
                </Text>
              </Pressable>
              <RadioButton
                color={itemStatusTint}
                selected={value === status}
                label={statusText(value)}
                onPressIn={() => onSelectStatus(value)}
              />
            </View>
          ))}
        </View>
        {itemStatusTypes.length > 0 && (
          <>
            <Text role="heading" style={styles.title}>
              {translate("productSelection.itemStatusTypes")?.toUpperCase()}
            </Text>
            <View style={styles.row}>
              <Text style={styles.grow}>
                {chosen ? nameOf(chosen) : translate("productSelection.addItemStatusType")}
              </Text>
              <IconButton
                icon={chosen ? "create-outline" : "add-circle-outline"}
                label={translate("productSelection.addItemStatusType")}
                color={itemStatusTint}
                onPress={() => SheetManager.show("pickerActionSheet")}
              />
            </View>
          </>
        )}
        <Text role="heading" tx="productSelection.feedBack" style={styles.title} />
        <TextInput
          aria-label={translate("productSelection.feedBack")}
          placeholder={translate(
            isCounted ? "productSelection.prescriptionsNum" : "productSelection.enterFeedBack",
          )}
          placeholderTextColor={color.palette.grey_500}
          keyboardType={isCounted ? "numeric" : "default"}
          value={feedback}
          onChangeText={write}
          style={styles.box}
        />
        <Text role="heading" tx="productSelection.note" style={styles.title} />
        <TextInput
          aria-label={translate("productSelection.note")}
          placeholder={translate("productSelection.addNote")}
          placeholderTextColor={color.palette.grey_500}
          value={note}
          onChangeText={setNote}
          style={styles.box}
        />
      </SheetScrollView>
      <Button
        tx={buttonTx}
        color="#a200ff"
        onPress={() =>
          onPress({
            status,
            feedback: isCounted ? plainNumber(feedback) : feedback,
            note,
            item_status_type: type,
          })
        }
        style={styles.button}
      />
      <PickerActionSheet
        title={translate("productSelection.itemStatusTypes") ?? ""}
        color={itemStatusTint}
        options={itemStatusTypes.map((option) => ({ ...option, is_selected: option._id === type }))}
        submitBtn={async ([picked]) => {
          // An empty pick leaves `picked` undefined and sets the type to null, which is how a
          // chosen type is removed again.
          setType(picked?._id ?? null)
          // There is no ref to the picker here, so the name must be the one it was shown with.
          await SheetManager.hide("pickerActionSheet")
        }}
      />
    </>
  )
})

const styles = StyleSheet.create({
  content: { padding: 16, paddingBottom: 24 },
  title: { marginTop: 12, marginBottom: 4, fontSize: 13, fontWeight: "bold", color: color.grey_600 },
  row: { flexDirection: "row", alignItems: "center", minHeight: 48 },
  grow: { flex: 1, fontSize: 16 },
  label: { flex: 1, justifyContent: "center", minHeight: 48 },
  labelText: { fontSize: 16 },
  box: {
    height: 46,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderColor: color.line,
    borderRadius: 8,
    fontSize: 16,
  },
  button: { marginHorizontal: 16, marginTop: 8, marginBottom: 12 },
})
