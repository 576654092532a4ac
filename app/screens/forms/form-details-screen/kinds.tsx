/*
 * Draws a card for each type of form field and says how its answer is checked and converted. A
 * card gets its state from `useCard` and stores two things at once: the state that it shows and
 * the payload that will be submitted. The table at the end joins each type with its card, its
 * rules and its empty answer. The form screen uses that table to draw the fields, to find missing
 * answers and to build the result.
 */
import { observer } from "mobx-react-lite"
import { createContext, useContext } from "react"
import { StyleSheet, useColorScheme, View } from "react-native"
import { BarCode } from "../../../components/bar-code"
import { Button } from "../../../components/button"
import { DateTimePicker } from "../../../components/date-time-picker"
import { type FieldKind, type FieldProps, useAnswer, useForm } from "../../../components/fields"
import { IconButton } from "../../../components/icon-button"
import { ImageViewer } from "../../../components/image-viewer"
import { PhotoField } from "../../../components/photo-field"
import { SignatureCanvas } from "../../../components/signature-canvas"
import { anyNumber, Text, TextInput } from "../../../components/text"
import { VisionCamera } from "../../../components/vision-camera"
import { translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { color } from "../../../theme"
import { a2e, getFormattedDate, numberAsTyped } from "../../../utils"
import {
  type FormFieldState,
  type FormFieldType,
  type FormOption,
  formFieldInitialPayload,
} from "../../../utils/form-answers"
import { MultiplePickerField, PickerField, type YesNo, YesNoField } from "../form-fields"

/**
 * Derived from the rows of the store, so a change of their shape shows up here as a type error.
 */
export type FormField = RootStore["formStore"]["rows"][number]
type CardProps = FieldProps<FormField>

/** The new state of a card, and its answer as it will be submitted. */
export type Change = { state: FormFieldState; payload: unknown }

/**
 * Connects a card with the form around it. A field without a state yet gets an empty object, so
 * the cards can take properties from it without a check.
 */
const useCard = (field: FormField) => {
  const { answers, open } = useForm()
  return {
    state: (useAnswer(field) ?? {}) as FormFieldState,
    open,
    // The screen casts the change back to `Change`, so `satisfies` makes sure here that both
    // halves are present.
    store: (state: FormFieldState, payload: unknown) =>
      answers.write(field, { state, payload } satisfies Change),
  }
}

/** Whether the cards of required fields say so in words, too. */
export const RequiredMarks = createContext(false)

/** `caption` is the question, shown where the answer has replaced the placeholder. */
const Head = ({ field: { required }, caption }: { field: FormField; caption?: string | false }) => {
  const isMarked = useContext(RequiredMarks)
  // Only undefined means "no caption". An optional text field without text passes false and keeps
  // an empty head, so the input doesn't jump down at the first letter. An optional date passes
  // undefined and has no head until a date is chosen.
  if (!required && caption === undefined) return null
  return (
    <View style={styles.head}>
      {required && <Text style={styles.required}>*</Text>}
      {!!caption && <Text style={styles.caption}>{caption}</Text>}
      {required && isMarked && <Text tx="common.required" style={styles.required} />}
    </View>
  )
}

/**
 * Serves text and numbers. A number stays text in both state and payload while it is typed, so
 * that unfinished input isn't altered; `toSend` converts it for the submit.
 */
const TextCard = observer(function TextCard({ field }: CardProps) {
  const { state, store } = useCard(field)
  // The default keeps the input controlled from the start, before there is an answer.
  const { text = "" } = state
  const isNumber = field.type === "number"
  return (
    <>
      <Head field={field} caption={text !== "" && field.name} />
      <TextInput
        aria-label={field.name}
        placeholder={field.name}
        placeholderTextColor={color.grey_600}
        // A long question needs several lines. For a number, the return key ends the typing.
        multiline
        blurOnSubmit={isNumber}
        keyboardType={isNumber ? anyNumber : "default"}
        value={text}
        onChangeText={(typed) => store({ text: typed }, typed)}
        // Keeps a minus in front of the number in Arabic, too. The placeholder keeps its own direction.
        style={[styles.input, isNumber && text !== "" && styles.leftToRight]}
      />
    </>
  )
})

/**
 * Whether the list is open is part of the stored state, next to the choice. Opening it stores the
 * present choice again, so the answer doesn't change by that.
 */
const ListCard = observer(function ListCard({ field }: CardProps) {
  const { state, store } = useCard(field)
  const { selectedOption, showSignleSelect = false } = state
  // The property can also hold a word, as in `YesNoCard`. Such a word, or undefined, becomes null
  // here, while an option or null passes through.
  const chosen = typeof selectedOption === "object" ? selectedOption : null
  return (
    <>
      <Head field={field} />
      <PickerField
        label={field.name}
        headerText={field.name}
        items={field.options}
        selectedOption={chosen}
        modalVisible={showSignleSelect}
        onSelectPress={() => store({ selectedOption: chosen, showSignleSelect: true }, chosen)}
        onItemPress={(item) => store({ selectedOption: item, showSignleSelect: false }, item)}
      />
    </>
  )
})

/**
 * The state holds the day as text, the payload holds the `Date` from the picker.
 */
const DateCard = observer(function DateCard({ field }: CardProps) {
  const { state, store } = useCard(field)
  const isDark = useColorScheme() === "dark"
  const { selectedDate } = state
  // Serves both confirming and clearing: called without a date, it stores null as state and as
  // payload.
  const take = (date?: Date) =>
    store({ selectedDate: date ? getFormattedDate(date, "YYYY-MM-DD") : null }, date ?? null)
  // Noon without a zone is read as local time and stays on the chosen day. The day alone would be
  // read as midnight UTC: the 5th of a month would show as the 4th in a zone five hours behind.
  return (
    <>
      <Head field={field} caption={selectedDate ? field.name : undefined} />
      <DateTimePicker
        date={selectedDate ? new Date(`${selectedDate}T12:00:00`) : undefined}
        showCalendarText={field.name}
        showCalendarTextStyle={styles.text}
        isDarkModeEnabled={isDark}
        closeAfterConfirm
        onConfirm={take}
        style={styles.clear}
      />
      {!!selectedDate && (
        <Button
          kind="plain"
          tx="common.clear"
          color={color.danger}
          onPress={() => take()}
          style={styles.link}
        />
      )}
    </>
  )
})

/**
 * State and payload are the same word. It becomes a boolean only in `toSend`, because a boolean
 * couldn't tell a no from a missing answer.
 */
const YesNoCard = observer(function YesNoCard({ field }: CardProps) {
  const { state, store } = useCard(field)
  return (
    <>
      <Head field={field} />
      <YesNoField
        label={field.name}
        selected={state.selectedOption as YesNo}
        onSelect={(answer) => store({ selectedOption: answer }, answer)}
      />
    </>
  )
})

/**
 * Each submit of the list replaces the whole choice. The payload keeps the options themselves, and
 * `toSend` reduces them to their values.
 */
const SeveralCard = observer(function SeveralCard({ field }: CardProps) {
  const { state, store } = useCard(field)
  return (
    <>
      <Head field={field} />
      <MultiplePickerField
        label={field.name}
        data={field.options}
        selectedData={state.selectedOptions}
        onSubmit={(chosen) => store({ selectedOptions: chosen }, chosen)}
      />
    </>
  )
})

/**
 * The camera and the viewer are handed to `open` as functions that receive `close`, so they are
 * drawn by the form and not inside this card. Removing the photo stores null as the answer.
 */
const PhotoCard = observer(function PhotoCard({ field }: CardProps) {
  const { state, open, store } = useCard(field)
  // A removed photo leaves an empty text here, which counts as no image below. The name moves to
  // the caption from 13 characters on; with 12 it stays only on the photo field.
  const { capturedImage: uri } = state
  return (
    <>
      {/* The badge of the card has no room for a whole sentence. */}
      <Head field={field} caption={field.name.length > 12 ? field.name : undefined} />
      <PhotoField
        name={field.name}
        preset="square"
        imageSource={uri ? { uri } : undefined}
        onCameraPress={() =>
          open((close) => (
            <VisionCamera
              isVisible
              onClose={close}
              handleCapturePress={(photo) => store({ capturedImage: photo }, photo)}
            />
          ))
        }
        onClosePress={() => store({ capturedImage: "" }, null)}
        onImagePress={() => open((close) => <ImageViewer isVisible images={[uri ?? ""]} onClose={close} />)}
        style={styles.photo}
      />
    </>
  )
})

const SignatureCard = observer(function SignatureCard({ field }: CardProps) {
  const { state, store } = useCard(field)
  // Before the first signature the state is undefined, after clearing it is null. Both give the
  // same text, and so the same key for the canvas.
  const signature = state.base64SignatureImg ?? ""
  const clear = () => store({ base64SignatureImg: null }, null)
  return (
    <>
      {/* A form can have several signatures, so each shows its name. */}
      <Head field={field} caption={field.name} />
      <SignatureCanvas
        // The canvas reads a changed signature only when it is mounted again.
        key={signature}
        signatureValue={signature}
        onSave={(drawn) => store({ base64SignatureImg: drawn }, drawn)}
        handleOnClear={clear}
        handleOnClose={clear}
      />
    </>
  )
})

/**
 * Serves both barcode types, which differ here only in the placeholder. Typed text and scanned
 * codes both end in `take`.
 */
const BarcodeCard = observer(function BarcodeCard({ field }: CardProps) {
  const { formStore } = useStores()
  const { state, open, store } = useCard(field)
  const take = (text: string) => store({ barcodeValue: text }, text)
  // The scanner stays open during the lookup and is closed by `finally`, whether the lookup
  // succeeds or fails.
  const read = async (code: string) => {
    // The lookup leaves its result in the store, so it must finish before `productDetails` is
    // read. If code 4006 belongs to a product named "Filter", the answer is "Filter"; if the
    // product has no name, it is "4006".
    await formStore.getProductByBarcode(code)
    take(formStore.productDetails.name || code)
  }
  return (
    <>
      <Head field={field} />
      <Text style={styles.title}>{field.name}</Text>
      <View style={styles.row}>
        <TextInput
          aria-label={field.name}
          placeholder={
            field.type === "product_barcode_scan" ? translate("formDetails.scanBarcode") : undefined
          }
          placeholderTextColor={color.grey_600}
          value={state.barcodeValue ?? ""}
          // Scanned barcodes have Latin digits: typed Arabic ones wouldn't match.
          onChangeText={(text) => take(a2e(text))}
          style={[styles.input, styles.grow]}
        />
        <IconButton
          type="MaterialCommunityIcons"
          icon="barcode-scan"
          label={`${translate("formDetails.scanBarcode")} ${field.name}`}
          onPress={() =>
            open((close) => (
              <BarCode hideMe={close} onBarCodeDeceted={(code) => void read(code).finally(close)} />
            ))
          }
        />
      </View>
    </>
  )
})

/**
 * Without options there is nothing to pick, so such a field can't be answered.
 */
const hasOptions = ({ options }: FormField) => options.length > 0
/**
 * Kept under a name of its own because `toSend` below has to recognise a list that nobody has
 * touched.
 */
const { multi_select: untouched } = formFieldInitialPayload

/**
 * The type demands a row for each `FormFieldType`, so a new type without a card doesn't compile.
 * `empty` is left out here and added to all rows below.
 */
const rows: Record<FormFieldType, Omit<FieldKind<FormField>, "empty">> = {
  text: { Widget: TextCard },
  number: { Widget: TextCard, toSend: (text) => numberAsTyped(`${text}`) },
  list: {
    Widget: ListCard,
    canAnswer: hasOptions,
    // A chosen option is reduced to its value. A falsy answer, such as null, passes through
    // unchanged.
    toSend: (option) => (option as FormOption | "") && (option as FormOption).value,
  },
  date: { Widget: DateCard },
  boolean: {
    Widget: YesNoCard,
    // Any answer other than these two words counts as missing, also the "NONE" of a yes that was
    // taken back.
    isMissing: (answer) => answer !== "YES" && answer !== "NO",
    // "NO" and "NONE" both become false, so whether there is an answer must be decided by
    // `isMissing`, before this conversion.
    toSend: (answer) => answer === "YES",
  },
  multi_select: {
    Widget: SeveralCard,
    canAnswer: hasOptions,
    // The initial payload passes through unchanged. Otherwise the values are joined in the order
    // of choice: options with the values 3 and 1 give "3,1". A list that was filled and then
    // cleared is a new array, not the initial payload, and gives an empty text.
    toSend: (chosen) =>
      chosen === untouched ? chosen : (chosen as FormOption[]).map(({ value }) => value).join(","),
  },
  photo: { Widget: PhotoCard },
  signature: { Widget: SignatureCard },
  product_barcode_scan: { Widget: BarcodeCard },
  barcode_scan: { Widget: BarcodeCard },
}

/**
 * Adds the empty answers to the rows. The type allows any text as key and admits undefined, so
 * callers have to expect a type without an entry.
 */
export const kinds: Readonly<Partial<Record<string, FieldKind<FormField>>>> = Object.fromEntries(
  Object.entries(rows).map(([type, row]) => [
    type,
    { ...row, empty: formFieldInitialPayload[type as FormFieldType] },
  ]),
)

/**
 * The minimum height of the head equals the line height of its caption, so a caption of one line
 * appears without moving the input below.
 */
const styles = StyleSheet.create({
  head: { flexDirection: "row", gap: 6, minHeight: 20, marginBottom: 4 },
  required: { fontSize: 14, color: color.danger },
  caption: { flexShrink: 1, fontSize: 13, lineHeight: 20, color: color.grey_600 },
  text: { fontSize: 16 },
  title: { fontSize: 16, lineHeight: 23, textAlign: "center" },
  leftToRight: { direction: "ltr", writingDirection: "ltr" },
  input: {
    minHeight: 48,
    paddingVertical: 12,
    borderBottomWidth: 1,
    borderBottomColor: color.line,
    fontSize: 16,
    lineHeight: 23,
    // On a phone, the field grows with its text by itself; a browser needs this style.
    ...({ fieldSizing: "content" } as object),
  },
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  grow: { flex: 1, minWidth: 0 },
  clear: { backgroundColor: "transparent" },
  link: { alignSelf: "flex-start", paddingHorizontal: 0 },
  // The name overlaps the upper edge of the photo, the button the lower one.
  photo: { height: 222, marginTop: 24 },
})
