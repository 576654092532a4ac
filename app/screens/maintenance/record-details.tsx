import { type ReactElement, type ReactNode, useRef, useState } from "react"
import {
  ActivityIndicator,
  ScrollView,
  type ScrollViewProps,
  StyleSheet,
  useWindowDimensions,
  View,
} from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { BottomSheet, type SheetHandle, SheetScrollView } from "../../components/bottom-sheet"
import { Icon } from "../../components/icon"
import { MediaStrip } from "../../components/media-strip"
import { Pressable } from "../../components/pressable"
import { Text } from "../../components/text"
import { type CountedTx, counted, type TxKey, translate } from "../../i18n"
import { filterDataSections } from "../../models/service-store/work-orders"
import { color, tailwindPalette, typography } from "../../theme"
import { getFormattedDate, renderName } from "../../utils"
import { _renderMediaContentByType } from "./media-tile"
import { MoreLessText } from "./more-less-text"

export type DetailRow = {
  readonly label: string
  /** A row without a value is left out. */
  readonly value: ReactNode
  /** Opens the record that the row shows. With `navigate: false`, there is none, and the row is left out. */
  readonly onPress?: () => unknown
  readonly navigate?: boolean
  /** Whether the record that the row opens is being fetched. */
  readonly isBusy?: boolean
  /** Whether the value is placed below its label, as for a long text. */
  readonly isBelow?: boolean
  /** The colour of the value and of its arrow. */
  readonly tint?: string
}
type Section = { readonly title?: string; readonly data: readonly DetailRow[] }

type Media = { readonly _id: string; readonly media_type?: string | null; readonly publicUrl?: string | null }

/** The name of the record, below the header. */
export const RecordName = ({ children }: { children?: string }) => (
  <View style={styles.band}>
    <Text role="heading" style={styles.name}>
      {children}
    </Text>
  </View>
)

type RecordDetailsProps = Omit<ScrollViewProps, "children"> & {
  sections: readonly Section[]
  media?: readonly Media[]
  /** The space below the last row, so that it can be scrolled above a floating button. */
  roomBelow?: number
  /** Whether there is a bar below the list. Then the bar itself keeps clear of the phone's own buttons. */
  hasBarBelow?: boolean
}

/** The details of a record: its pictures and files, then its rows in sections. */
export const RecordDetails = ({
  sections,
  media = [],
  roomBelow = 24,
  hasBarBelow = false,
  ...list
}: RecordDetailsProps) => {
  const { bottom } = useSafeAreaInsets()
  return (
    <ScrollView
      {...list}
      style={styles.list}
      contentContainerStyle={{ paddingBottom: roomBelow + (hasBarBelow ? 0 : bottom) }}
    >
      {media.length > 0 && (
        <View style={styles.media}>
          <Text tx="assets.media" style={styles.label} />
          <MediaStrip items={media} renderItem={_renderMediaContentByType} />
        </View>
      )}
      {filterDataSections(sections).map(({ title, data }, place) => (
        <View key={place} style={(place > 0 || media.length > 0) && styles.section}>
          {title && (
            <Text role="heading" style={styles.title}>
              {title}
            </Text>
          )}
          {data.map((row) => (
            <Detail key={row.label} {...row} />
          ))}
        </View>
      ))}
    </ScrollView>
  )
}

const Detail = ({ label, value, onPress, isBusy, isBelow, tint }: DetailRow) => (
  <Pressable
    role={onPress ? "button" : undefined}
    disabled={!onPress || isBusy}
    onPress={() => onPress?.()}
    style={({ pressed }) => [styles.row, isBelow && styles.column, pressed && styles.pressed]}
  >
    <Text style={styles.label}>{label}</Text>
    <View style={isBelow ? undefined : styles.value}>
      {typeof value === "string" || typeof value === "number" ? (
        <Text numberOfLines={2} style={[styles.valueText, tint !== undefined && { color: tint }]}>
          {value}
        </Text>
      ) : (
        value
      )}
    </View>
    {onPress &&
      (isBusy ? (
        <ActivityIndicator size="small" color={color.primary} />
      ) : (
        <Icon name="chevron-forward" size={20} color={tint ?? tailwindPalette.gray[400]} />
      ))}
  </Pressable>
)

/** A text of any length, of which only the first lines are shown at the beginning. */
export const descriptionRow = (text: string | null | undefined): DetailRow => ({
  label: translate("assets.description"),
  value: text && <MoreLessText text={text} linesToShow={4} />,
  isBelow: true,
})

/** When the record was created, and by whom. */
export const originRows = (
  createdAt: Date | string | null | undefined,
  creator: string | null | undefined,
): DetailRow[] => [
  {
    label: translate("assets.creationDate"),
    value: createdAt && getFormattedDate(new Date(createdAt), "YYYY-MM-DD h:mm A"),
  },
  { label: translate("assets.createdBy"), value: creator },
]

/** The number of records in words: "1 Category", "2 Categories". Empty for none. */
export const countOf = (list: readonly unknown[] | null | undefined, oneTx: TxKey, tx: CountedTx) =>
  list?.length ? counted(list.length, tx, { oneTx }) : ""

type Listed = { readonly _id: string; readonly name: string; readonly local_name?: string | null }
type Shown = {
  readonly title: string
  readonly records: readonly Listed[]
  readonly onChoose?: (record: Listed) => unknown
}

/**
 * Lists the records behind a row, such as the assets of a work order. `show` opens the sheet, and `sheet` has
 * to be rendered on the screen.
 */
export const useRecordSheet = (
  id: string,
): {
  show: (title: string, records: readonly Listed[], onChoose?: Shown["onChoose"]) => void
  sheet: ReactElement
} => {
  const { height } = useWindowDimensions()
  const handle = useRef<SheetHandle>(null)
  const [shown, setShown] = useState<Shown>({ title: "", records: [] })
  const choose = async (record: Listed) => {
    await handle.current?.hide()
    await shown.onChoose?.(record)
  }
  return {
    show(title, records, onChoose) {
      setShown({ title, records, onChoose })
      handle.current?.show()
    },
    sheet: (
      <BottomSheet id={id} ref={handle} gestureEnabled containerStyle={{ height: height * 0.7 }}>
        <Text role="heading" style={styles.sheetTitle}>
          {shown.title}
        </Text>
        <SheetScrollView>
          {shown.records.map((record) => (
            <Pressable
              key={record._id}
              role={shown.onChoose ? "button" : undefined}
              disabled={!shown.onChoose}
              onPress={() => choose(record)}
              style={({ pressed }) => [styles.row, pressed && styles.pressed]}
            >
              <Text style={styles.sheetText}>{renderName(record.name, record.local_name)}</Text>
              {shown.onChoose && <Icon name="chevron-forward" size={20} color={tailwindPalette.gray[400]} />}
            </Pressable>
          ))}
        </SheetScrollView>
      </BottomSheet>
    ),
  }
}

const styles = StyleSheet.create({
  list: { flex: 1, backgroundColor: color.background },
  band: { paddingHorizontal: 16, paddingVertical: 12, backgroundColor: tailwindPalette.gray[100] },
  name: { fontFamily: typography.bold, fontSize: 17, lineHeight: 25 },
  media: { paddingHorizontal: 16, paddingTop: 12 },
  section: { borderTopWidth: 20, borderTopColor: tailwindPalette.gray[100] },
  title: { paddingHorizontal: 16, paddingTop: 12, fontFamily: typography.bold, fontSize: 16 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    minHeight: 52,
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  column: { flexDirection: "column", alignItems: "stretch" },
  pressed: { backgroundColor: color.greyBackground },
  label: { fontSize: 15, lineHeight: 22 },
  value: { flex: 1, alignItems: "flex-end" },
  valueText: { fontSize: 15, lineHeight: 22, color: color.grey_600, textAlign: "right" },
  sheetTitle: {
    padding: 16,
    fontFamily: typography.bold,
    fontSize: 17,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  sheetText: { flex: 1, fontSize: 16, lineHeight: 23 },
})
