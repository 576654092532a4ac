import { type ComponentType, type ReactElement, type ReactNode, useEffect, useState } from "react"
import { ActivityIndicator, type ScrollViewProps, StyleSheet, View } from "react-native"
import { type TxKey, translate } from "../../i18n"
import { endsTyping } from "../../platform/typing"
import { color, tailwindPalette, typography } from "../../theme"
import { containing } from "../../utils/text"
import { Icon } from "../icon"
import { useLasting, useLoading } from "../loading"
import { LongList } from "../long-list"
import { Photo } from "../photo"
import { Pressable } from "../pressable"
import { RefreshControl } from "../refresh-control"
import { Text } from "../text"
import { TextInputSearch } from "../text-input-search"
import { type CreatedType, UnlessWaiting, WaitingRecords } from "./waiting-records"

export type Search = { readonly text: string; readonly onChangeText: (text: string) => void }

/** The text of a search field. `text` changes with each key, `asked` when the typing pauses. */
export const useSearch = () => {
  const [text, onChangeText] = useState("")
  const [asked, setAsked] = useState("")
  useEffect(() => {
    const pause = setTimeout(() => setAsked(text.trim()), 150)
    return () => clearTimeout(pause)
  }, [text])
  return { text, onChangeText, asked }
}

/** A condition for records whose name contains the text, in either language. */
export const named = (text: string) => containing(text, "name", "local_name")

type RecordListProps<Item> = {
  records: readonly Item[]
  renderRecord: (record: Item) => ReactElement
  isLoading?: boolean
  /** Without it, the list has no search. */
  search?: Search & { readonly placeholderTx: TxKey }
  /** Fetches the records anew when the list is pulled down. */
  onRefresh: () => Promise<unknown>
  /** In place of the rows while there are none. */
  empty: ReactElement
  /** The kind of write that creates such a record. New records that wait to be sent show above the rows. */
  created?: CreatedType
  /** Above the rows; it scrolls along. */
  header?: ReactElement
  /** The padding below the last row, so that it can be scrolled above a floating button. */
  roomBelow?: number
  /**
   * What the records were selected by beside the search, such as a filter. When it changes, the list scrolls
   * to its top.
   */
  question?: string
  /** For a screen that shows or hides something on scrolling. */
  scroll?: Pick<ScrollViewProps, "onScroll" | "onScrollBeginDrag" | "onScrollEndDrag">
}

/** Records of the phone, row by row, with their search and their refresh. */
export const RecordList = <Item extends { readonly _id: string }>({
  records,
  renderRecord,
  isLoading = false,
  search,
  onRefresh,
  empty,
  created,
  header,
  roomBelow = 0,
  scroll,
  question,
}: RecordListProps<Item>) => {
  const { isLoading: isRefreshing, load } = useLoading()
  const isSlow = useLasting(isLoading && !isRefreshing)
  return (
    <View style={styles.list}>
      {search && (
        <View style={styles.search}>
          <TextInputSearch
            placeholder={translate(search.placeholderTx)}
            value={search.text}
            onChangeText={search.onChangeText}
          />
        </View>
      )}
      <LongList
        {...scroll}
        question={`${search?.text} ${question}`}
        data={isSlow ? [] : records}
        keyExtractor={({ _id }) => _id}
        renderItem={({ item }) => renderRecord(item)}
        ListHeaderComponent={
          <>
            {header}
            {created && <WaitingRecords of={created} />}
          </>
        }
        ListEmptyComponent={
          isSlow ? (
            <ActivityIndicator color={color.primary} style={styles.busy} />
          ) : isLoading ? null : created ? (
            <UnlessWaiting of={created}>{empty}</UnlessWaiting>
          ) : (
            empty
          )
        }
        contentContainerStyle={{ paddingBottom: roomBelow }}
        refreshControl={<RefreshControl refreshing={isRefreshing} onRefresh={() => void load(onRefresh)} />}
        {...endsTyping}
      />
    </View>
  )
}

type NoRecordsProps = { Drawing?: ComponentType; tx: TxKey; children?: ReactNode }

/** Says that there are no records, and what the user can do about it. */
export const NoRecords = ({ Drawing, tx, children }: NoRecordsProps) => (
  <View style={styles.empty}>
    {Drawing && <Drawing />}
    <Text tx={tx} style={styles.emptyText} />
    {children}
  </View>
)

type RecordRowProps = {
  name: string
  /** The address of the record's picture. */
  picture?: string | null
  /** Opens the record. Without it, the row can't be pressed. */
  onPress?: () => unknown
  /** Stands after the name. */
  mark?: ReactNode
  isDimmed?: boolean
  /** More about the record, below its name. A press on it is a press on the row. */
  children?: ReactNode
  /** Buttons below the texts. A press on them doesn't open the record. */
  controls?: ReactNode
}

export const RecordRow = ({ name, picture, onPress, mark, isDimmed, children, controls }: RecordRowProps) => (
  <View style={[styles.row, isDimmed && styles.dimmed]}>
    {/* Behind the texts, because a button can't contain the buttons of `controls`. */}
    {onPress && (
      <Pressable
        role="button"
        aria-label={name}
        onPress={() => onPress()}
        style={({ pressed }) => [StyleSheet.absoluteFill, pressed && styles.pressed]}
      />
    )}
    <View pointerEvents="none">
      {picture ? (
        <Photo address={picture} style={styles.picture} />
      ) : (
        <View style={[styles.picture, styles.noPicture]}>
          <Icon name="images-outline" size={26} color={tailwindPalette.gray[400]} />
        </View>
      )}
    </View>
    <View pointerEvents="box-none" style={styles.texts}>
      <View pointerEvents="none" style={styles.line}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        {mark}
      </View>
      <View pointerEvents="none">{children}</View>
      {controls}
    </View>
    {onPress && (
      <View pointerEvents="none">
        <Icon name="chevron-forward" size={20} color={tailwindPalette.gray[400]} />
      </View>
    )}
  </View>
)

type RecordNoteProps = { icon?: string; text?: string | null; children?: ReactNode }

/** A line in small letters below the name of a row. */
export const RecordNote = ({ icon, text, children }: RecordNoteProps) => (
  <View style={styles.line}>
    {icon && <Icon name={icon} size={15} color={tailwindPalette.gray[500]} />}
    <Text numberOfLines={1} style={styles.note}>
      {text}
    </Text>
    {children}
  </View>
)

const pictureSize = 65

const styles = StyleSheet.create({
  list: { flex: 1, backgroundColor: color.background },
  search: { paddingHorizontal: 16 },
  busy: { marginTop: 48 },
  empty: { alignItems: "center", gap: 20, paddingHorizontal: 32, paddingVertical: 64 },
  emptyText: { fontSize: 16, color: color.grey_600, textAlign: "center" },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: pictureSize + 24,
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  dimmed: { backgroundColor: tailwindPalette.gray[100] },
  pressed: { backgroundColor: color.greyBackground },
  picture: {
    width: pictureSize,
    height: pictureSize,
    borderRadius: pictureSize / 2,
    backgroundColor: tailwindPalette.gray[100],
  },
  noPicture: { alignItems: "center", justifyContent: "center", backgroundColor: tailwindPalette.gray[200] },
  texts: { flex: 1, gap: 4 },
  line: { flexDirection: "row", alignItems: "center", gap: 6 },
  name: { flexShrink: 1, fontFamily: typography.bold, fontSize: 16, lineHeight: 23 },
  note: { flex: 1, fontSize: 14, lineHeight: 20, color: color.grey_600 },
})
