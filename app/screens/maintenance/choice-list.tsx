import {
  type ReactElement,
  type ReactNode,
  useDeferredValue,
  useEffect,
  useMemo,
  useRef,
  useState,
} from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { SheetFlatList } from "../../components/bottom-sheet"
import { Text } from "../../components/text"
import { TextInputSearch } from "../../components/text-input-search"
import { translate } from "../../i18n"
import type { RootStore } from "../../models"
import { color, typography } from "../../theme"
import { renderName, reporting, searchTermInValue } from "../../utils"
import { latestQuestion } from "../../utils/latest-question"

export type Choice = {
  readonly value: string
  readonly label: string
  /** The words by which it is found, where the label isn't enough. */
  readonly words?: string
}

/** So many that they are looked for page by page, as somebody reads or types. */
type Search = { readonly findPage: (text: string, page: number) => Promise<readonly Choice[]> }
export type Choices = readonly Choice[] | Search

/** All clients of the company: there can be very many. */
export const clientChoices = ({ tagStore }: RootStore): Search => ({
  async findPage(text, page) {
    const { clients } = await tagStore.findClients(text, false, page, { fields: ["name"] })
    return clients.map(({ client_id, name }) => ({ value: client_id, label: name ?? "" }))
  },
})

export type Named = {
  readonly _id: string
  readonly name?: string | null
  readonly local_name?: string | null
}
export const choiceOf = ({ _id, name, local_name }: Named): Choice => ({
  value: _id,
  label: renderName(name ?? "", local_name),
})

/** The choices that contain the text. Undefined while they are being read. */
const useFound = (choices: Choices | undefined, text: string) => {
  const search = choices && "findPage" in choices ? choices : undefined
  const [questions] = useState(latestQuestion)
  const [read, setRead] = useState<readonly Choice[]>()
  const nextPage = useRef<number>(undefined)

  const readPage = (page: number) =>
    search &&
    reporting("looking for choices", () =>
      questions.ask(search.findPage(text, page), (some) => {
        nextPage.current = some.length > 0 ? page + 1 : undefined
        setRead((before = []) => (page === 1 ? some : [...before, ...some]))
      }),
    )
  // biome-ignore lint/correctness/useExhaustiveDependencies: anew for each text
  useEffect(() => void readPage(1), [search, text])

  const found = useMemo(
    () =>
      choices && "findPage" in choices
        ? undefined
        : choices?.filter(({ label, words = label }) => searchTermInValue(words, text)),
    [choices, text],
  )
  return {
    found: search ? read : found,
    readOn: () => {
      if (nextPage.current && !questions.isOpen) void readPage(nextPage.current)
    },
  }
}

type ChoiceListProps = {
  title: string
  /** Undefined while they are being read. */
  choices?: Choices
  chosen: readonly unknown[]
  /** A button for all of the choices. */
  action?: ReactNode
  placeholder?: string
  /** Stands between the search and the choices. */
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
  const { found, readOn } = useFound(choices, wanted)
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
          onEndReached={readOn}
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
