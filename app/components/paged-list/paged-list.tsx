import type { FlashListProps } from "@shopify/flash-list"
import { type ReactElement, useEffect, useRef, useState } from "react"
import { ActivityIndicator, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { type TxKey, translate } from "../../i18n"
import { color } from "../../theme"
import { useBackOnline } from "../back-online"
import { LongList } from "../long-list"
import { NoData } from "../no-data"
import { RefreshControl } from "../refresh-control"
import { Text } from "../text"

type PagedListProps<Row> = Pick<FlashListProps<Row>, "data" | "keyExtractor" | "renderItem"> & {
  /** Loads the first page when the screen opens. */
  onOpen: () => Promise<unknown>
  /** Loads the first page again when the list is pulled down. */
  onRefresh: () => Promise<unknown>
  refreshTx?: TxKey
  /** Loads the next page, if there is one, when the end is near. */
  onMore: () => Promise<unknown>
  /** Shown while the first page is loading: a text, or a placeholder for the rows. */
  loadingTx?: TxKey
  placeholder?: ReactElement
  moreTx?: TxKey
  /** Below the last row, while nothing is loading. */
  end?: ReactElement | false
  empty?: ReactElement
}

/** A list that is fetched from the back office page by page. */
export function PagedList<Row>({
  onOpen,
  onRefresh,
  refreshTx,
  onMore,
  loadingTx,
  placeholder,
  moreTx,
  end = false,
  empty = <NoData />,
  ...list
}: PagedListProps<Row>) {
  const { bottom } = useSafeAreaInsets()
  const [step, setStep] = useState<"opening" | "refreshing" | "more" | "idle">("opening")
  const running = useRef<object>(undefined)
  /** The list reports only once that its end is near. While something is loading, this remembers it. */
  const isMoreDue = useRef(false)

  const take = async (next: typeof step, load: () => Promise<unknown>) => {
    const own = {}
    running.current = own
    setStep(next)
    try {
      await load()
    } finally {
      // A later load may have started, such as when the list was pulled down.
      if (running.current === own) {
        running.current = undefined
        setStep("idle")
      }
    }
  }
  const goOn = () => {
    isMoreDue.current = !!running.current
    if (!running.current) void take("more", onMore)
  }
  useEffect(() => {
    if (step === "idle" && isMoreDue.current) goOn()
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useEffect(() => void take("opening", onOpen), [])
  useBackOnline(() => {
    // A list that shows rows isn't loaded again, so that the user keeps the place. But its next page may have
    // failed while offline, and the list reports its end only once.
    if (list.data?.length) goOn()
    else void take("opening", onOpen)
  })

  if (step === "opening") {
    return (
      placeholder ?? (
        <View aria-busy style={styles.notice}>
          <ActivityIndicator size="large" color={color.carrotOrange} />
          <Text tx={loadingTx} style={styles.noticeText} />
        </View>
      )
    )
  }
  return (
    <LongList
      {...list}
      onEndReachedThreshold={0.5}
      // Without the first page, there is no next one.
      onEndReached={() => list.data?.length && goOn()}
      refreshControl={
        <RefreshControl
          refreshing={step === "refreshing"}
          onRefresh={() => void take("refreshing", onRefresh)}
          tintColor={color.carrotOrange}
          colors={[color.carrotOrange]}
          title={refreshTx && translate(refreshTx)}
        />
      }
      ListEmptyComponent={step === "refreshing" ? null : empty}
      ListFooterComponent={
        <View style={[styles.footer, { paddingBottom: 16 + bottom }]}>
          {step === "more" && (
            <>
              <ActivityIndicator size="large" color={color.carrotOrange} />
              {moreTx && <Text tx={moreTx} />}
            </>
          )}
          {step === "idle" && end}
        </View>
      }
    />
  )
}

const styles = StyleSheet.create({
  notice: { flex: 1, alignItems: "center", justifyContent: "center", gap: 16, padding: 24 },
  noticeText: { fontSize: 16 },
  footer: { alignItems: "center", gap: 8, paddingTop: 16 },
})
