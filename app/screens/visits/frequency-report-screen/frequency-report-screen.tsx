/*
 * Reads the frequency reports into visitStore and shows each as a block of labelled rows. The
 * screen remembers whether the reading has succeeded, which tells "there are no reports" from
 * "they couldn't be read". A failed first reading is tried again when the network returns. For
 * drawing, Rows goes through a fixed list of fields, textOf turns each value into text, and Short
 * shows it cut off, with the whole text on a press.
 */
import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { FlatList, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { useBackOnline } from "../../../components/back-online"
import { Icon } from "../../../components/icon"
import { Loading, useLoading } from "../../../components/loading"
import { NoData } from "../../../components/no-data"
import { Pressable } from "../../../components/pressable"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { color } from "../../../theme"
import { showAlert } from "../../../utils"

type Report = RootStore["visitStore"]["frequencyReports"][number]

/**
 * This is the order of the rows on the screen. Each name is used twice, as a key of the report and
 * as the end of a translation key, so a new field needs both and the spelling, capitals included,
 * must match.
 */
const fields = [
  "rep",
  "client",
  "line",
  "classification",
  "visit_count",
  "targets",
  "snapShot",
  "conformity",
  "coverage",
  "historical_targets",
  "Company",
] as const

/** How often the client was visited this month, against what was planned. */
export const FrequencyReportScreen = observer(function FrequencyReportScreen() {
  const { bottom } = useSafeAreaInsets()
  const { visitStore } = useStores()
  // Starts as loading, so that the first drawing doesn't show an empty list before the effect has
  // run.
  const { isLoading, load } = useLoading(true)
  const [isKnown, setIsKnown] = useState(false)
  // The setter is given to load and receives the outcome. Since load is a dependency, it must stay
  // the same function between renders, or the reports would be read again and again.
  useEffect(() => {
    void load(visitStore.getFreqencyReports, setIsKnown)
  }, [visitStore, load])
  useBackOnline(() => {
    // Reports that are known already aren't read again, as that would take the list away while
    // loading.
    if (!isKnown) void load(visitStore.getFreqencyReports, setIsKnown)
  })

  return (
    <View style={styles.screen}>
      <ScreenHeader titleTx="frequencyReportScreen.title" />
      {/* The header stays usable while loading, since the back office can take two minutes. */}
      <View style={styles.content}>
        {!isLoading && (
          <FlatList
            data={visitStore.frequencyReports}
            keyExtractor={({ _id }) => String(_id)}
            renderItem={({ item }) => <Rows report={item} />}
            ItemSeparatorComponent={Separator}
            ListEmptyComponent={<NoData isUnknown={!isKnown} />}
            contentContainerStyle={[styles.list, { paddingBottom: 24 + bottom }]}
          />
        )}
        <Loading modalVisible={isLoading} translateKey="common.loading" animation="pulse" />
      </View>
    </View>
  )
})

/**
 * Stands between two reports, not between the rows of one. Defined outside the screen, it stays
 * the same component when the screen redraws.
 */
const Separator = () => <View style={styles.separator} />

/**
 * Only null and undefined become a dash. A visit count of 0 is a value and is shown as "0".
 */
const Rows = ({ report }: { report: Report }) => (
  <View>
    {fields.map((field) => (
      <View key={field} style={styles.row}>
        <Short text={translate(`frequencyReportScreen.${field}`)} />
        {report[field] === null || report[field] === undefined ? (
          <Icon name="remove" size={20} color={color.grayChateau} />
        ) : (
          <Short text={textOf(report[field])} isValue />
        )}
      </View>
    ))}
  </View>
)

/** A value can be a list, or a record that is shown by its name. */
const textOf = (value: unknown): string => {
  // Each member goes through textOf again, so two records named A and B become "A, B", and a list
  // within a list is written out too.
  if (Array.isArray(value)) return value.map(textOf).join(", ")
  // The test of value itself is needed because null is also of type "object", and "in" would throw
  // on it.
  return typeof value === "object" && value && "name" in value ? String(value.name) : String(value)
}

/** A text that may be cut off. A press shows all of it. */
const Short = ({ text, isValue }: { text: string; isValue?: boolean }) => {
  // The label for screen readers also carries the whole text, so the cut at 20 characters affects
  // just what is seen.
  const showAll = () => showAlert({ message: text, cancelable: true })
  return (
    <Pressable
      role="button"
      aria-label={text}
      onPress={showAll}
      style={[styles.short, isValue && styles.end]}
    >
      <Text maxLength={20} style={isValue ? styles.value : styles.label}>
        {text}
      </Text>
    </Pressable>
  )
}

/**
 * Short keeps at least 44 in both directions, so that even a single digit is easy to press.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  content: { flex: 1 },
  list: { flexGrow: 1 },
  separator: { height: 12, backgroundColor: color.greyBackground },
  row: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    minHeight: 48,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  short: { justifyContent: "center", minWidth: 44, minHeight: 44 },
  end: { alignItems: "flex-end" },
  label: { fontSize: 15, color: color.grey_600 },
  value: { fontSize: 16, fontWeight: "bold" },
})
