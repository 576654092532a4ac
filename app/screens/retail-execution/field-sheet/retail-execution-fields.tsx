/*
 * Shows the sheet in which the entries of a source are filled in and saved. On mounting, it opens
 * the sheet, replaces the photo ids in the stored answers with the photos, and puts the result
 * into an OpenEntries, which holds all answers from then on. `Entries` draws a card for each entry
 * and a Row for each field, and these observe that object, so there is no second copy of the
 * answers in React state. Saving asks it for the finished entries, hands them to `updateValues`,
 * and hides the sheet once that has succeeded.
 */
import { observer } from "mobx-react-lite"
import { useEffect, useRef, useState } from "react"
import { ActivityIndicator, StyleSheet, useWindowDimensions, View } from "react-native"
import { BottomSheet, type SheetHandle, SheetScrollView } from "../../../components/bottom-sheet"
import { Button } from "../../../components/button"
import { Field, FieldsFrame } from "../../../components/fields"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { useSending } from "../../../components/sending"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color, tailwindPalette } from "../../../theme"
import { showFailure, showToast } from "../../../utils"
import { type Card, type Entry, OpenEntries, type SheetField, type Source } from "./open-entries"
import { PreviousResults, previousResultsOf } from "./previous-results"
import { kinds } from "./rows"

/**
 * Shared by the spinner, the card heads, the links and the save button.
 */
const selectionColor = tailwindPalette.indigo[500]

type RetailExecutionFieldsProps = {
  /**
   * Its values are read once, when the sheet is mounted. A later change to them doesn't replace
   * what the user has typed.
   */
  source: Source
  /** The fields of an empty entry. */
  entries: ConstructorParameters<typeof OpenEntries>[0]
  /** Reads a photo of an answer, if it still exists. */
  getMediaPayloadById: (id: string) => Promise<unknown>
  /** Saves the entries. The sheet closes afterwards. */
  updateValues: (entries: readonly Entry[]) => Promise<unknown>
  onClose: () => void
}

/** The sheet in which a source is filled in. It opens when it is mounted. */
export const RetailExecutionFields = ({
  source,
  entries: blueprint,
  getMediaPayloadById,
  updateValues,
  onClose,
}: RetailExecutionFieldsProps) => {
  // The sheet takes the window's height divided by 1.1, about 91 percent: 800 of 880.
  const { height } = useWindowDimensions()
  const sheet = useRef<SheetHandle>(null)
  // Undefined until the photos have been read, and the spinner is shown for as long.
  const [entries, setEntries] = useState<OpenEntries>()

  // biome-ignore lint/correctness/useExhaustiveDependencies: it works on what the source held when it was opened
  useEffect(() => {
    // The ref is filled only after the first render, so the sheet can be opened from an effect but
    // not while rendering.
    sheet.current?.show()
    let isHere = true
    withPhotos(source.values, getMediaPayloadById)
      .then((values) => isHere && setEntries(new OpenEntries(blueprint, values)))
      .catch(showFailure)
    // If the sheet is unmounted while photos are still being read, their late arrival must not set
    // state any more.
    return () => {
      isHere = false
    }
  }, [])

  return (
    <BottomSheet
      ref={sheet}
      gestureEnabled
      closesBeside={false}
      onClose={onClose}
      containerStyle={{ height: height / 1.1, backgroundColor: color.background }}
    >
      {entries ? (
        <Entries
          source={source}
          entries={entries}
          isRepeatable={blueprint.repeatable}
          save={async (values) => {
            // The order matters: if saving fails, the line after it isn't reached, and the sheet
            // stays open with all answers in it.
            await updateValues(values)
            await sheet.current?.hide()
          }}
        />
      ) : (
        <ActivityIndicator size="large" color={selectionColor} style={styles.waiting} />
      )}
    </BottomSheet>
  )
}

/** Stored answers have only the ids of their photos. This adds the photos, and leaves out missing ones. */
const withPhotos = async (
  entries: readonly Entry[],
  payloadOf: RetailExecutionFieldsProps["getMediaPayloadById"],
) => {
  const whole = async (field: Entry["fields"][number]) => {
    // Only photos that were taken in the field are stored by id. Preset pictures, other types and
    // empty fields pass through unchanged.
    if (field.type !== "Media" || field.isPreset || !field.value) return field
    const photos: unknown[] = []
    // The photos are read one after the other, in the order of the answer. Of two photos whose
    // second no longer exists, a list with only the first remains, because `filter(Boolean)` drops
    // the null.
    for (const photo of [field.value].flat()) photos.push(await payloadOf(Object(photo)._id))
    return { ...field, value: photos.filter(Boolean) }
  }
  // Entries and fields are read side by side, and Promise.all keeps their order. The copies leave
  // the stored entries untouched.
  return Promise.all(
    entries.map(async (entry) => ({ ...entry, fields: await Promise.all(entry.fields.map(whole)) })),
  )
}

type EntriesProps = {
  source: Source
  entries: OpenEntries
  isRepeatable: boolean
  /**
   * Settles only after the entries have been saved and the sheet is hidden.
   */
  save: (entries: readonly Entry[]) => Promise<void>
}

const Entries = observer(function Entries({ source, entries, isRepeatable, save }: EntriesProps) {
  // Worked out once, from the entry that is first when the sheet opens. The results stay usable if
  // that entry is deleted later, since copying finds its field by id in the chosen card.
  const [results] = useState(() => previousResultsOf(source, entries.cards[0]))
  /** The entry into which previous results are copied. */
  const [filled, setFilled] = useState<Card>()
  // While a save is running, both buttons are disabled, so the same entries aren't sent twice.
  const { isSending, send } = useSending()

  // Serves both buttons. A draft skips the check for required fields, so only a real save can be
  // refused here.
  const _onSaveButtonPressed = async (isDraft: boolean) => {
    // Undefined means refused. An empty list is something else: it is truthy, passes the check
    // below and is saved, for example when no entry has an answer.
    const finished = entries.finished(isDraft)
    // A message is needed, since the marked field may be out of sight.
    if (!finished) return showToast(translate("formsScreen.pleaseFillAllFields"), null, 2000, "danger")
    await send(() => save(finished))
  }

  // Cards are keyed by the uuid of their entry and not by position, so deleting the first of three
  // keeps the rows of the other two mounted while their numbers move up. Field ids repeat from
  // card to card and serve as keys only within one. A source that isn't repeatable offers the add
  // button only while it has no entry.
  return (
    <FieldsFrame kinds={kinds} answers={entries}>
      <SheetScrollView
        keyboardShouldPersistTaps="handled"
        automaticallyAdjustKeyboardInsets
        style={styles.scroll}
        contentContainerStyle={styles.cards}
      >
        {entries.cards.map((card, index) => (
          <View key={card.entry.uuid} style={styles.card}>
            <View style={styles.head}>
              <Text role="heading" style={styles.title}>
                {translate("retailExcution.entry")}
                {index + 1}
              </Text>
              <Pressable
                role="button"
                aria-label={`${translate("common.delete")} ${translate("retailExcution.entry")}${index + 1}`}
                onPress={() => entries.deleteEntry(card)}
                style={styles.remove}
              >
                <Icon name="remove-circle-outline" size={24} color={color.light} />
              </Pressable>
            </View>
            {results.length > 0 && (
              <View style={styles.previous}>
                <Text tx="retailExcution.previousResults" style={styles.previousText} />
                <Pressable role="button" onPress={() => setFilled(card)} style={styles.view}>
                  <Text tx="mapViewScreen.view" style={styles.viewText} />
                </Pressable>
              </View>
            )}
            {card.fields.map((field) => (
              <Row key={field._id} field={field} card={card} entries={entries} />
            ))}
          </View>
        ))}
        {(isRepeatable || entries.cards.length === 0) && (
          <Pressable role="button" onPress={() => entries.addEntry()} style={styles.add}>
            <Icon name="add-circle-outline" size={32} color={selectionColor} />
            <Text tx="retailExcution.addAnother" style={styles.viewText} />
          </Pressable>
        )}
      </SheetScrollView>
      <View style={styles.bar}>
        <Button
          tx="retailExcution.saveAsDraft"
          color={color.palette.grey_600}
          disabled={isSending}
          onPress={() => _onSaveButtonPressed(true)}
          style={styles.button}
        />
        <Button
          tx="common.save"
          color={selectionColor}
          disabled={isSending}
          onPress={() => _onSaveButtonPressed(false)}
          style={styles.button}
        />
      </View>
      {filled && (
        <PreviousResults
          entries={entries}
          results={results}
          card={filled}
          onClose={() => setFilled(undefined)}
        />
      )}
    </FieldsFrame>
  )
})

/**
 * The card is needed beside the field, because the conditions of a field refer to other fields of
 * the same entry.
 */
type RowProps = { field: SheetField; card: Card; entries: OpenEntries }

/** A separate observer for each row, so that an answer redraws only the fields that depend on it. */
const Row = observer(function Row({ field, card, entries }: RowProps) {
  // Hiding a field removes only its row. The answer stays in `entries` and is there again when the
  // field reappears. As the check runs inside the observer, a change to an answer it has read
  // redraws this row.
  if (!entries.isShown(field, card)) return null
  return (
    <View style={[styles.row, entries.isMissing(field) && styles.missing]}>
      <Field field={field} />
    </View>
  )
})

/**
 * `missing` follows `row` in the style list, so its thicker red line replaces the thin grey one.
 * `card` hides its overflow, which trims the coloured head to the rounded corners.
 */
const styles = StyleSheet.create({
  waiting: { flex: 1 },
  scroll: { flex: 1 },
  cards: { gap: 16, padding: 12, paddingBottom: 32 },
  card: {
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: color.line,
    borderRadius: 12,
    overflow: "hidden",
    backgroundColor: color.light,
  },
  head: { flexDirection: "row", alignItems: "center", backgroundColor: selectionColor },
  title: { flex: 1, paddingHorizontal: 16, fontSize: 16, fontWeight: "bold", color: color.light },
  remove: { width: 48, height: 48, alignItems: "center", justifyContent: "center" },
  previous: {
    flexDirection: "row",
    alignItems: "center",
    paddingStart: 16,
    backgroundColor: color.greyBackground,
  },
  previousText: { flex: 1 },
  view: { minWidth: 72, minHeight: 48, alignItems: "center", justifyContent: "center" },
  viewText: { fontWeight: "bold", color: selectionColor },
  row: { borderBottomWidth: StyleSheet.hairlineWidth, borderColor: color.line },
  missing: { borderBottomWidth: 2, borderColor: color.danger },
  add: { alignItems: "center", justifyContent: "center", gap: 4, minHeight: 64 },
  bar: {
    flexDirection: "row",
    gap: 12,
    padding: 12,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderColor: color.line,
  },
  button: { flex: 1 },
})
