/*
 * Shows the records of one kind that the service store still lists as unsent, and holds back the
 * text for an empty list while there are any. Both components look for the same `type` in the same
 * `unsentRecords`, so the rows and that text don't appear together. As mobx observers they render
 * again when the list changes.
 */
import { observer } from "mobx-react-lite"
import type { ReactNode } from "react"
import { StyleSheet, View } from "react-native"
import { type RootStore, useShown, useStores } from "../../models"
import { color, tailwindPalette, typography } from "../../theme"
import { Icon } from "../icon"
import { Text } from "../text"

/**
 * Taken from the entries of the store's list, so a kind that the store doesn't know fails to
 * compile as `of`.
 */
export type CreatedType = RootStore["serviceStore"]["unsentRecords"][number]["type"]
type WaitingProps = { of: CreatedType }

/**
 * Records that were created on this phone and wait to be sent. They can't be opened: there are no further
 * details.
 */
export const WaitingRecords = observer(function WaitingRecords({ of }: WaitingProps) {
  const { serviceStore } = useStores()
  // `UnlessWaiting` has no such call: it only reads the list.
  useShown(serviceStore.getUnsentRecords)
  // Rows keep the order of the store. An empty `refusal` counts as none, so the row then says that
  // it waits.
  return serviceStore.unsentRecords
    .filter(({ type }) => type === of)
    .map(({ _id, name, refusal }) => (
      <View key={_id} style={styles.row}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        <View style={styles.line}>
          {refusal ? (
            <>
              <Icon name="alert-circle-outline" size={15} color={color.danger} />
              <Text text={refusal} style={[styles.note, styles.refusal]} />
            </>
          ) : (
            <>
              <Icon name="time-outline" size={15} color={tailwindPalette.gray[500]} />
              <Text tx="common.waitingToBeSent" style={styles.note} />
            </>
          )}
        </View>
      </View>
    ))
})

/** Shows its children, which say that there are no records, unless one of this kind waits to be sent. */
export const UnlessWaiting = observer(function UnlessWaiting({
  of,
  children,
}: WaitingProps & { children: ReactNode }) {
  // A refused record counts too, since only `type` is compared. A list with nothing but records of
  // other kinds leaves the children visible.
  return useStores().serviceStore.unsentRecords.some(({ type }) => type === of) ? null : children
})

const styles = StyleSheet.create({
  row: {
    gap: 4,
    justifyContent: "center",
    minHeight: 72,
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
    backgroundColor: tailwindPalette.gray[100],
  },
  line: { flexDirection: "row", alignItems: "center", gap: 6 },
  note: { fontSize: 14, lineHeight: 20, color: color.grey_600 },
  refusal: { flex: 1, color: color.danger },
  name: { fontFamily: typography.bold, fontSize: 16, lineHeight: 23 },
})
