import { type ReactElement, type ReactNode, useEffect, useRef, useState } from "react"
import { ActivityIndicator, type FlatList, StyleSheet, View } from "react-native"
import { SheetFlatList } from "../../components/bottom-sheet"
import { useLoading } from "../../components/loading"
import { useFromTop } from "../../components/long-list"
import { Text } from "../../components/text"
import { TextInputSearch, useSearchIn } from "../../components/text-input-search"
import { translate } from "../../i18n"
import type { RootStore } from "../../models"
import type { Offer } from "../../models/service-store/reads"
import { color, typography } from "../../theme"
import { leftToRight, placeOf, renderName } from "../../utils"
import { bothNames } from "../../utils/text"

export type Choice = {
  readonly value: string
  readonly label: string
  /** Shown below the label, to tell apart choices with the same label. */
  readonly note?: string
  /** The text that the search looks through, if it isn't only the label. */
  readonly words?: string
}

/** For too many choices to read at once: they are searched page by page. */
type Search = { readonly findPage: (text: string, page: number) => Promise<readonly Choice[]> }
export type Choices = readonly Choice[] | Search

type Client = NonNullable<ReturnType<RootStore["tagStore"]["findClient"]>>
const clientChoice = (client: Client): Choice => ({
  value: client.client_id,
  label: client.name ?? "",
  note: placeOf(client),
})

/** All clients of the company, which can be very many. */
export const clientChoices = ({ tagStore }: RootStore) => ({
  async findPage(text: string, page: number) {
    const { clients } = await tagStore.findClients(text, false, page, { fields: ["name"] })
    return clients.map(clientChoice)
  },
  async find(id: string) {
    const client = tagStore.findClient(id)
    return client && clientChoice(client)
  },
})

export const choiceOf = (record: Offer): Choice => ({
  value: record._id,
  label: renderName(record.name, record.local_name),
  // A getter, since a picker can offer thousands of choices and shows only a few of them.
  get note() {
    const { location, barcode, serial_nu, address, username } = record
    const codes = [barcode, serial_nu].map((code) => code && leftToRight(code))
    return [location?.name, ...codes, address, username].filter(Boolean).join(" · ")
  },
  words: bothNames(record),
})

/** The line below the name of a choice. */
export const ChoiceNote = ({ note }: Pick<Choice, "note">) =>
  !!note && (
    <Text numberOfLines={2} style={styles.note}>
      {note}
    </Text>
  )

const none: readonly Choice[] = []
const wordsOf = ({ label, words = label }: Choice) => words

/** The search results that were read so far, and a function that reads the next page. */
const usePages = (search: Search | undefined, text: string) => {
  const { isLoading, load } = useLoading()
  const [read, setRead] = useState<readonly Choice[]>()
  const nextPage = useRef<number>(undefined)

  const readPage = (page: number) =>
    search &&
    load(
      () => search.findPage(text, page),
      (some) => {
        nextPage.current = some.length > 0 ? page + 1 : undefined
        setRead((before = []) => (page === 1 ? some : [...before, ...some]))
      },
    )
  // biome-ignore lint/correctness/useExhaustiveDependencies: anew for each text
  useEffect(() => void readPage(1), [search, text])

  const readOn = () => {
    if (nextPage.current && !isLoading) void readPage(nextPage.current)
  }
  return { read, readOn }
}

type ChoiceListProps = {
  title: string
  /** Undefined while they are being read. */
  choices?: Choices
  chosen: readonly unknown[]
  /** A button that applies to all choices. */
  action?: ReactNode
  placeholder?: string
  /** Shown between the search and the choices. */
  head?: ReactNode
  renderChoice: (choice: Choice, isChosen: boolean) => ReactElement
}

/** The choices of a sheet, with a search. */
export const ChoiceList = ({
  title,
  choices,
  chosen,
  action,
  placeholder = translate("common.search"),
  head,
  renderChoice,
}: ChoiceListProps) => {
  const [all = none, pages] = choices && "findPage" in choices ? [none, choices] : [choices]
  const { text, setText, wanted, found } = useSearchIn(all, wordsOf)
  const { read, readOn } = usePages(pages, wanted)
  const shown = pages ? read : choices && found
  const ticked = new Set(chosen)
  const list = useFromTop<FlatList>(wanted)
  return (
    <>
      <View style={styles.head}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        {action}
      </View>
      <View style={styles.search}>
        <TextInputSearch placeholder={placeholder} value={text} onChangeText={setText} />
      </View>
      {head}
      {shown ? (
        <SheetFlatList
          ref={list}
          data={shown}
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
  note: { fontSize: 13, lineHeight: 19, color: color.grey_600 },
  empty: { padding: 24, textAlign: "center", color: color.grey_600 },
})
