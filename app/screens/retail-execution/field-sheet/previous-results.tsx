/*
 * Shows what was answered before in the fields of a source, and copies a chosen result into one
 * entry. `previousResultsOf` pairs each stored result with its field in the first entry and drops
 * what can't be shown. The modal then draws each pair with `Result`, according to the type of the
 * field. Copying goes through `entries.write`, as typing does, so the row in the sheet behind it
 * redraws by itself.
 */
import { useState } from "react"
import { StyleSheet, View } from "react-native"
import { ImageViewer } from "../../../components/image-viewer"
import { Pressable } from "../../../components/pressable"
import { SwitchMark } from "../../../components/switch-mark"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color } from "../../../theme"
import { showToast } from "../../../utils"
import { getFormattedDate } from "../../../utils/dates"
import { leftToRight, signed } from "../../../utils/text"
import { RNModal } from "../rn-modal"
import { dayInWords } from "./day-in-words"
import { Thumbnail } from "./media-rows"
import type { Card, OpenEntries, Source } from "./open-entries"

type PreviousResult = {
  /**
   * The field as it is in the first entry. It serves to describe the result, not as the place to
   * write to.
   */
  readonly field: Card["fields"][number]
  /**
   * The whole list is drawn for pictures. Other types use only its first item.
   */
  readonly result: readonly unknown[]
  readonly time: number
}

/**
 * Takes a list or the JSON text of one. "" counts as an empty list, '["a"]' gives ["a"], and '"a"'
 * gives undefined because it is valid JSON but no list.
 */
const listOf = (text: unknown): readonly unknown[] | undefined => {
  try {
    const result = typeof text === "string" ? JSON.parse(text || "[]") : text
    return Array.isArray(result) ? result : undefined
  } catch {
    // A result that isn't a list can be neither shown nor copied.
    return undefined
  }
}

/** The previous results of a source, for the fields that are set to show them. */
export const previousResultsOf = ({ previous_results }: Source, first: Card | undefined): PreviousResult[] =>
  previous_results.flatMap(({ field: id, result: text, time }) => {
    // The first entry stands for all of them here, as only the definition of the field is needed.
    // Without any entry, no result finds its field and the outcome is empty.
    const field = first?.fields.find(({ _id }) => _id === id)
    const result = listOf(text)
    // An empty list passes this check: the result is then shown with its name and time, but
    // without a value.
    if (!field?.definition.show_previous_result || field.type === "UnitofMeasure" || !result) return []
    return [{ field, result, time }]
  })

/**
 * Accepts true, "true", 1 and "1". A missing value becomes NaN in the comparison and so counts as
 * no.
 */
const isYes = (value: unknown) => value === true || value === "true" || Number(value) === 1
/**
 * Results of these types can be looked at but not copied. Their button stays in place, greyed and
 * disabled.
 */
const notApplied: readonly string[] = ["Image", "List", "Media"]

type ResultProps = { previous: PreviousResult; view: (address: string) => void }

const Result = ({ previous: { field, result }, view }: ResultProps) => {
  // Undefined if the list is empty, which is why the cases below fall back to an empty text.
  const [first] = result
  switch (field.type) {
    case "Image":
    case "Media":
      return (
        <View style={styles.pictures}>
          {result.map((item, index) => (
            <Thumbnail
              key={index}
              item={item}
              label={field.name}
              onPress={field.type === "Image" ? () => view(`${item}`) : undefined}
            />
          ))}
        </View>
      )
    case "Text":
    case "String":
      return <Text style={styles.value}>{`${first ?? ""}`}</Text>
    case "Number":
      return <Text style={styles.value}>{signed(`${first ?? ""}`)}</Text>
    case "List": {
      // The answer of such a field is the id of the chosen option.
      const chosen = field.definition.sources.find(({ source_id }) => source_id === `${first}`)
      return <Text style={styles.value}>{`${chosen?.source_name ?? first ?? ""}`}</Text>
    }
    case "Date":
      return <Text style={styles.value}>{dayInWords(`${first ?? ""}`)}</Text>
    case "Boolean":
      return <SwitchMark isOn={isYes(first)} />
    default:
      return null
  }
}

type PreviousResultsProps = {
  entries: OpenEntries
  results: readonly PreviousResult[]
  /** The entry into which the results are copied. */
  card: Card
  onClose: () => void
}

/** The previous results. Each can be copied into the entry. */
export const PreviousResults = ({ entries, results, card, onClose }: PreviousResultsProps) => {
  // The address of the picture that is shown enlarged. Undefined keeps the viewer closed.
  const [viewed, setViewed] = useState<string>()
  const apply = ({ field: { _id, name }, result }: PreviousResult) => {
    // The result carries the field of the first entry, and writing to that one would change the
    // wrong card. The field with the same id is therefore looked up in the card that was chosen.
    const field = card.fields.find((own) => own._id === _id)
    if (!field) return
    // `write` converts text by the type of the field, so a copied number ends up in the same form
    // as a typed one.
    entries.write(field, result[0])
    showToast(translate("retailExcution.resultApplied", { name }), null, 1500, "success")
  }
  // A no-break space, so that the number stays on the same line.
  const place = `${translate("retailExcution.entry").trim()}\u00a0${entries.cards.indexOf(card) + 1}`
  return (
    <RNModal
      isVisible
      onClose={onClose}
      title={`${translate("retailExcution.previousResults")} - ${place}`}
      data={results}
      renderItem={(previous) => {
        const isOff = notApplied.includes(previous.field.type)
        return (
          <View style={styles.row}>
            <View style={styles.texts}>
              <Text style={styles.name}>{previous.field.name}</Text>
              <Result previous={previous} view={setViewed} />
              <Text style={styles.time}>
                {translate("retailExcution.usedOn", {
                  time: `${leftToRight(getFormattedDate(previous.time, "YYYY-MM-DD"))} ${getFormattedDate(previous.time, "h:mm A")}`,
                })}
              </Text>
            </View>
            <Pressable
              role="button"
              disabled={isOff}
              onPress={() => apply(previous)}
              style={({ pressed }) => [styles.apply, (isOff || pressed) && styles.off]}
            >
              <Text tx="common.apply" style={styles.applyText} />
            </Pressable>
          </View>
        )
      }}
    >
      <ImageViewer
        isVisible={viewed !== undefined}
        images={[viewed ?? ""]}
        onClose={() => setViewed(undefined)}
      />
    </RNModal>
  )
}

/**
 * `off` comes after `apply` in the button's style list, so its grey replaces the green while the
 * button is pressed or disabled.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 12, padding: 16 },
  texts: { flex: 1, gap: 4, alignItems: "flex-start" },
  name: { fontSize: 14, color: color.palette.grey_600 },
  value: { fontSize: 16 },
  time: { fontSize: 12, color: color.palette.grey_600 },
  pictures: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  apply: {
    minWidth: 72,
    minHeight: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 8,
    backgroundColor: color.shadeOfGreen,
  },
  off: { backgroundColor: color.lightGray },
  applyText: { fontWeight: "bold" },
})
