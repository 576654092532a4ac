import { observer } from "mobx-react-lite"
import { useEffect, useRef, useState } from "react"
import { Keyboard, StyleSheet, useWindowDimensions, View } from "react-native"
import { BarCode } from "../../../components/bar-code"
import { BottomSheet, type SheetHandle } from "../../../components/bottom-sheet"
import { type FieldKinds, type FieldProps, textOf, useAnswer, useForm } from "../../../components/fields"
import { HeaderAction } from "../../../components/header-controls"
import { Icon } from "../../../components/icon"
import { ListMediaImages } from "../../../components/list-media-images"
import { useLoading } from "../../../components/loading"
import { Pressable } from "../../../components/pressable"
import { Text, TextInput } from "../../../components/text"
import { TickRow } from "../../../components/tick-row"
import { VisionCamera } from "../../../components/vision-camera"
import { translate } from "../../../i18n"
import { type Priority, priorities, priorityColor } from "../../../models/service-store/work-orders"
import { color, tailwindPalette, typography } from "../../../theme"
import { a2e, showFailure } from "../../../utils"
import { type Choice, ChoiceList, ChoiceNote, type Choices } from "../choice-list"
import type { FormField } from "./form-fields"

type Props = FieldProps<FormField>
type Media = Parameters<typeof ListMediaImages>[0]["media"]

const listOf = (answer: unknown): readonly unknown[] => [answer ?? []].flat().filter((value) => value !== "")

const TextBox = observer(function TextBox({ field }: Props) {
  const { answers, open } = useForm()
  const isLong = field.type === "longText"
  const scan = () =>
    open((close) => (
      <BarCode
        hideMe={close}
        onBarCodeDeceted={(code) => {
          answers.write(field, code)
          close()
        }}
      />
    ))
  return (
    <View style={styles.block}>
      <Text style={styles.label}>{field.name}</Text>
      <View style={styles.box}>
        <TextInput
          aria-label={field.name}
          value={textOf(useAnswer(field))}
          // Scanned barcodes have Latin digits: typed Arabic ones wouldn't match.
          onChangeText={(text) => answers.write(field, field.type === "barcode" ? a2e(text) : text)}
          placeholder={field.placeholder}
          placeholderTextColor={color.palette.grey_500}
          autoFocus={field.hasFocus}
          autoCorrect={isLong}
          multiline={isLong}
          // As in `TextRow`.
          scrollEnabled={!isLong}
          style={[styles.input, isLong && styles.long]}
        />
        {field.type === "barcode" && (
          <Pressable
            role="button"
            aria-label={translate("formDetails.scanBarcode")}
            onPress={scan}
            style={({ pressed }) => [styles.scan, pressed && styles.pressed]}
          >
            <Icon name="qrcode-scan" type="MaterialCommunityIcons" size={22} />
          </Pressable>
        )}
      </View>
    </View>
  )
})

const Attachments = observer(function Attachments({ field }: Props) {
  const { answers, open } = useForm()
  const takePhoto = () => {
    Keyboard.dismiss()
    open((close) => (
      <VisionCamera
        isVisible
        withDrawing
        onClose={close}
        handleCapturePress={(_, photo) => answers.write(field, [...(answers.valueOf(field) as Media), photo])}
      />
    ))
  }
  return (
    <View style={styles.block}>
      <ListMediaImages
        media={useAnswer(field) as Media}
        allowFromGallery
        onChange={(media) => answers.write(field, media)}
        onChangeCamera={takePhoto}
      />
    </View>
  )
})

const PriorityRow = observer(function PriorityRow({ field }: Props) {
  const { answers } = useForm()
  const chosen = useAnswer(field)
  return (
    <View style={styles.block}>
      <Text style={styles.label}>{field.name}</Text>
      <View role="radiogroup" style={styles.priorities}>
        {priorities.map((priority) => (
          <PriorityButton
            key={priority}
            priority={priority}
            isActive={priority === chosen}
            onPress={() => answers.write(field, priority)}
          />
        ))}
      </View>
    </View>
  )
})

type PriorityButtonProps = { priority: Priority; isActive: boolean; onPress: () => void }

const PriorityButton = ({ priority, isActive, onPress }: PriorityButtonProps) => (
  <Pressable
    role="radio"
    aria-checked={isActive}
    onPress={onPress}
    style={[styles.priority, isActive && { backgroundColor: priorityColor[priority] }]}
  >
    <Text tx={`workRequests.${priority}`} numberOfLines={1} style={isActive && styles.activePriority} />
  </Pressable>
)

/** The only chosen record, so that its name can be shown instead of a count. */
const useChoice = ({ picker }: FormField, value: string | undefined) => {
  const [choice, setChoice] = useState<Choice>()
  const { load } = useLoading()
  useEffect(() => {
    if (picker && value) void load(() => picker.find(value), setChoice)
  }, [picker, value, load])
  return choice?.value === value ? choice : undefined
}

const PickerRow = observer(function PickerRow({ field }: Props) {
  const { open } = useForm()
  const { needs } = field.picker ?? {}
  const isOff = listOf(useAnswer(needs ?? field)).length === 0 && needs !== undefined
  const chosen = listOf(useAnswer(field))
  const { length } = chosen
  const only = useChoice(field, length === 1 ? `${chosen[0]}` : undefined)
  const choose = () => {
    Keyboard.dismiss()
    open((close) => <PickerSheet field={field} onClose={close} />)
  }
  return (
    <Pressable
      role="button"
      disabled={isOff}
      onPress={choose}
      style={({ pressed }) => [styles.row, pressed && styles.pressed, isOff && styles.off]}
    >
      <View style={styles.rowTexts}>
        <Text style={styles.rowName}>
          {field.name}
          {field.required && <Text style={styles.star}> *</Text>}
        </Text>
        {only && (
          <>
            <Text style={styles.chosen}>{only.label}</Text>
            <ChoiceNote note={only.note} />
          </>
        )}
      </View>
      <Text style={[styles.summary, length > 0 && styles.chosen]}>
        {length || translate("workRequests.choose")}
      </Text>
      <Icon name="chevron-forward" size={20} color={tailwindPalette.gray[400]} />
    </Pressable>
  )
})

const PickerSheet = observer(function PickerSheet({ field, onClose }: Props & { onClose: () => void }) {
  const { answers } = useForm()
  const { sheet: id, takesSeveral = false, needs, choices: find } = field.picker ?? {}
  const { height } = useWindowDimensions()
  const sheet = useRef<SheetHandle>(null)
  const [choices, setChoices] = useState<Choices>()
  useEffect(() => {
    sheet.current?.show()
    find?.(needs && answers.valueOf(needs)).then(setChoices, showFailure)
  }, [answers, find, needs])

  const chosen = listOf(useAnswer(field))
  const choose = (value: string) => {
    const isChosen = chosen.includes(value)
    if (!takesSeveral) answers.write(field, isChosen ? null : value)
    else answers.write(field, isChosen ? chosen.filter((other) => other !== value) : [...chosen, value])
  }
  return (
    <BottomSheet
      id={id}
      ref={sheet}
      gestureEnabled
      bounceOnOpen
      onClose={onClose}
      containerStyle={{ height: height * 0.8 }}
    >
      <ChoiceList
        title={field.name}
        placeholder={field.placeholder}
        choices={choices}
        chosen={chosen}
        action={HeaderAction(
          () => answers.write(field, takesSeveral ? [] : ""),
          translate("common.clearAll"),
        )}
        renderChoice={({ label, value, note }, isChosen) => (
          <View style={isChosen && styles.chosenRow}>
            <TickRow
              text={label}
              note={<ChoiceNote note={note} />}
              isTicked={isChosen}
              onPress={() => choose(value)}
            />
          </View>
        )}
      />
    </BottomSheet>
  )
})

const isBlank = (answer: unknown) => textOf(answer).trim() === ""

export const kinds: FieldKinds<FormField> = {
  text: { Widget: TextBox, empty: "", isMissing: isBlank },
  longText: { Widget: TextBox, empty: "" },
  barcode: { Widget: TextBox, empty: "" },
  media: { Widget: Attachments, empty: [] },
  priority: { Widget: PriorityRow, empty: "none" },
  picker: { Widget: PickerRow, empty: "" },
}

const styles = StyleSheet.create({
  block: { gap: 6, paddingHorizontal: 16, paddingVertical: 10 },
  label: { fontFamily: typography.bold, fontSize: 15, lineHeight: 22 },
  box: {
    flexDirection: "row",
    alignItems: "center",
    borderWidth: 1,
    borderColor: color.line,
    borderRadius: 8,
  },
  input: { flex: 1, minHeight: 48, paddingHorizontal: 12, fontSize: 16 },
  long: { minHeight: 120, paddingVertical: 12, textAlignVertical: "top" },
  scan: { width: 48, height: 48, alignItems: "center", justifyContent: "center" },
  pressed: { backgroundColor: color.greyBackground },
  priorities: {
    flexDirection: "row",
    borderWidth: 1,
    borderColor: color.line,
    borderRadius: 8,
    overflow: "hidden",
  },
  priority: { flex: 1, minHeight: 48, alignItems: "center", justifyContent: "center" },
  activePriority: { fontFamily: typography.bold, color: color.light },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    minHeight: 52,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  off: { opacity: 0.4 },
  rowTexts: { flex: 1, paddingVertical: 8 },
  rowName: { fontSize: 16, lineHeight: 23 },
  star: { color: color.danger },
  summary: { fontSize: 15, color: color.grey_600 },
  chosen: { fontFamily: typography.bold, fontSize: 15, lineHeight: 22, color: color.text },
  chosenRow: { backgroundColor: "#fff4ea" },
})
