import { type ReactElement, type ReactNode, useDeferredValue, useMemo, useState } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { SheetFlatList } from "../../components/bottom-sheet"
import { Text } from "../../components/text"
import { TextInputSearch } from "../../components/text-input-search"
import { translate } from "../../i18n"
import type { RootStore } from "../../models"
import { color, typography } from "../../theme"
import { renderName, searchTermInValue } from "../../utils"

export type Choice = {
  readonly value: string
  readonly label: string
  /** By which it is found, when that isn't just its label. */
  readonly words?: string
}

type Offers = Awaited<ReturnType<RootStore["serviceStore"]["findOffers"]>>
export const choicesOf = (offers: Offers): Choice[] =>
  offers.map(({ _id, name, local_name }) => ({ value: _id, label: renderName(name, local_name) }))

type ChoiceListProps = {
  title: string
  /** None while they are being read. */
  choices?: readonly Choice[]
  chosen: readonly unknown[]
  /** What can be done with all of them. */
  action?: ReactNode
  placeholder?: string
  /** Below the search. */
  head?: ReactNode
  renderChoice: (choice: Choice, isChosen: boolean) => ReactElement
}

/** What a sheet offers, to be searched and chosen from. */
export const ChoiceList = ({
  title,
  choices,
  chosen,
  action,
  placeholder = translate("common.search"),
  head,
  renderChoice,
}: ChoiceListProps) => {
  const [search, setSearch] = useState("")
  // The field shows each key at once; a long list follows when there is time.
  const wanted = useDeferredValue(search.trim())
  const found = useMemo(
    () => choices?.filter(({ label, words = label }) => searchTermInValue(words, wanted)),
    [choices, wanted],
  )
  const ticked = new Set(chosen)
  return (
    <>
      <View style={styles.head}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        {action}
      </View>
      <View style={styles.search}>
        <TextInputSearch placeholder={placeholder} value={search} onChangeText={setSearch} />
      </View>
      {head}
      {found ? (
        <SheetFlatList
          data={found}
          extraData={chosen}
          keyExtractor={({ value }) => value}
          renderItem={({ item }) => renderChoice(item, ticked.has(item.value))}
          keyboardShouldPersistTaps="handled"
          ListEmptyComponent={<Text tx="common.noData" style={styles.empty} />}
        />
      ) : (
        <ActivityIndicator color={color.primary} style={styles.empty} />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: "row", alignItems: "center", minHeight: 48, paddingStart: 16 },
  title: { flex: 1, fontFamily: typography.bold, fontSize: 17 },
  search: { paddingHorizontal: 16 },
  empty: { padding: 24, textAlign: "center", color: color.grey_600 },
})
