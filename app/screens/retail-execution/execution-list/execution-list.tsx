import type { ReactNode, RefObject } from "react"
import { ActivityIndicator, FlatList, type FlatListProps, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { useFromTop } from "../../../components/long-list"
import { ScreenHeader } from "../../../components/screen-header"
import { Text } from "../../../components/text"
import { TextInputSearch, useSearchIn } from "../../../components/text-input-search"
import { type TxKey, translate } from "../../../i18n"
import { color } from "../../../theme"
import { renderName } from "../../../utils"

/** The parts of a template that are shown above its lists. */
export type ShownTemplate = {
  readonly _id: string
  readonly name?: string | null
  readonly local_name?: string | null
  readonly description?: string | null
  readonly local_description?: string | null
}

type ExecutionListProps<Row> = Pick<FlatListProps<Row>, "renderItem" | "getItemLayout" | "extraData"> & {
  rows: readonly Row[]
  keyOf: (row: Row, place: number) => string
  /** The text that the search looks through. */
  textOf: (row: Row) => string
  emptyTx: TxKey
  isLoading?: boolean
  onBack?: () => void
  /** A button at the end of the header. */
  action?: ReactNode
  template?: ShownTemplate
  groupName?: string
  /** Shown between the template and its list. Gets the rows that match the search. */
  head?: (shown: readonly Row[]) => ReactNode
  listRef?: RefObject<FlatList<Row> | null>
  /** Elements that open over the screen, such as a sheet or a camera. */
  children?: ReactNode
}

/** A searchable list of templates, or of the groups or sources of one. */
export const ExecutionList = <Row,>({
  rows,
  keyOf,
  textOf,
  emptyTx,
  isLoading,
  onBack,
  action,
  template,
  groupName,
  head,
  listRef,
  children,
  ...list
}: ExecutionListProps<Row>) => {
  const { bottom } = useSafeAreaInsets()
  const { text, setText, found } = useSearchIn(rows, textOf)
  const ref = useFromTop(text, listRef)
  return (
    <View style={styles.screen}>
      <ScreenHeader onBack={onBack}>
        <View style={styles.search}>
          <TextInputSearch placeholder={translate("common.search")} value={text} onChangeText={setText} />
        </View>
        {action ?? <View style={styles.margin} />}
      </ScreenHeader>
      {template && <About template={template} groupName={groupName} />}
      {head?.(found)}
      {isLoading ? (
        <ActivityIndicator size="large" color={color.primary} style={styles.waiting} />
      ) : (
        <FlatList
          {...list}
          ref={ref}
          data={found}
          keyExtractor={keyOf}
          keyboardShouldPersistTaps="handled"
          // The row was never laid out: scroll to its estimated position.
          onScrollToIndexFailed={({ index, averageItemLength }) =>
            ref.current?.scrollToOffset({ offset: index * averageItemLength })
          }
          ListEmptyComponent={<Text tx={emptyTx} style={styles.empty} />}
          contentContainerStyle={{ paddingBottom: bottom + 24 }}
        />
      )}
      {children}
    </View>
  )
}

const About = ({ template, groupName }: { template: ShownTemplate; groupName?: string }) => {
  const name = renderName(template.name ?? "", template.local_name)
  const description = renderName(template.description ?? "", template.local_description)
  return (
    <View style={styles.about}>
      <Text role="heading" numberOfLines={2} style={styles.title}>
        {[name, groupName].filter(Boolean).join(" / ")}
      </Text>
      <Text tx="retailExcution.description" style={styles.label} />
      <Text numberOfLines={3}>{description || translate("retailExcution.NoDescription")}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  search: { flex: 1, marginEnd: 8 },
  margin: { width: 8 },
  waiting: { flex: 1 },
  empty: { padding: 32, textAlign: "center", color: color.palette.grey_600 },
  about: {
    paddingHorizontal: 16,
    paddingBottom: 12,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: color.line,
  },
  title: { paddingVertical: 8, fontSize: 18, fontWeight: "bold", textAlign: "center" },
  label: { fontSize: 12, color: color.palette.grey_600 },
})
