/*
 * Shows one request as a row that opens in place to its payload and the reason of its error. The
 * parent decides whether it is open, and the row just reports the press. The client's name and the
 * body aren't part of the request: useLateAnswer asks the store for them by sync_id, and the row
 * is drawn without them until the answer comes. The name is asked for at once, the body when
 * Details is mounted, that is, when the row opens.
 */
import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { StyleSheet, View } from "react-native"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import type { TxKey } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import { color } from "../../../theme"
import { getFormattedDate } from "../../../utils"
import { JsonTree } from "./json-tree"
import { getRequestThumbnail } from "./request-kinds"
import { UnsyncedItem } from "./unsynced-item"

/**
 * Taken from the store's own list, so that a change of the model shows up here as a type error.
 */
export type ListedRequest = RootStore["unsyncedRequestsStore"]["unsyncedRequests"][number]
type UnsyncedRowProps = { request: ListedRequest; isOpen: boolean; onPress: () => void }

export const UnsyncedRow = observer(function UnsyncedRow({ request, isOpen, onPress }: UnsyncedRowProps) {
  const { synchronizationStore, unsyncedRequestsStore } = useStores()
  const { requestSyncing } = synchronizationStore
  const { sync_id, type, time, isSentToServer } = request
  // A type without an entry gives undefined, and the row then has neither picture nor request
  // name.
  const kind = getRequestThumbnail(type)
  // The store method must stay the same function between renders: it is a dependency of the
  // effect, and a new one each time would ask again after each render. It is also called without
  // its store, so it can't rely on "this".
  const clientName = useLateAnswer(unsyncedRequestsStore.getClientName, request)
  return (
    <View style={styles.row}>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        onPress={onPress}
        style={({ pressed }) => [styles.head, pressed && styles.pressed]}
      >
        <UnsyncedItem
          thumbnail={kind?.picture}
          requestName={kind?.name()}
          clientName={clientName}
          unsyncedRequestTime={getFormattedDate(time, "DD-MM-YYYY hh:mm a")}
          isSyncing={requestSyncing[sync_id] ?? false}
          isActive={isOpen}
          isSentToServer={isSentToServer ?? false}
        />
      </Pressable>
      {isOpen && <Details key={sync_id} request={request} />}
    </View>
  )
})

/**
 * Reads the body of a request when its row opens, and again when the list changes, since a new attempt to
 * send it may have changed the body.
 */
const useLateAnswer = <Answer,>(ask: (syncId: string) => Promise<Answer>, request: ListedRequest) => {
  // Undefined until the first answer. While the question is asked again, the former answer stays
  // in view.
  const [answer, setAnswer] = useState<Answer>()
  useEffect(() => {
    // Belongs to one run of the effect. If request A is followed by B and the answer for A comes
    // last, its flag is already true and the answer is dropped. The same holds after unmounting.
    let isLate = false
    void ask(request.sync_id).then((read) => !isLate && setAnswer(read))
    return () => {
      isLate = true
    }
  }, [ask, request])
  return answer
}

/**
 * The row gives this its sync_id as key, so a row that is reused for another request starts
 * without the former body.
 */
const Details = ({ request }: Pick<UnsyncedRowProps, "request">) => {
  const content = useLateAnswer(useStores().unsyncedRequestsStore.getDetails, request)
  if (!content) return null
  return (
    <View style={styles.details}>
      <Part title="unsynedReuestScreen.yourRequest" value={content.payload} />
      <Part title="unsynedReuestScreen.errorReason" value={content.responseData} />
    </View>
  )
}

/**
 * The payload and the response can have any shape, so they are passed on as unknown.
 */
const Part = ({ title, value }: { title: TxKey; value: unknown }) => (
  <View style={styles.part}>
    <Text role="heading" preset="bold" tx={title} />
    <JsonTree value={value} />
  </View>
)

const styles = StyleSheet.create({
  row: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: color.line },
  head: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 64,
    paddingVertical: 8,
    paddingHorizontal: 16,
  },
  pressed: { backgroundColor: color.greyBackground },
  details: { gap: 16, paddingHorizontal: 16, paddingBottom: 16 },
  part: { gap: 4, padding: 12, borderRadius: 8, backgroundColor: color.greyBackground },
})
